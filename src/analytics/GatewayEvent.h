// An event of the analytics service while it is put together: what the sources of DeltaDNAManager share.
//   GatewayEvent("shopOpen").Common()("shopOpenSource", source).Send();
#pragma once

#include "analytics/AnalyticsSink.h"
#include "engine/Enum.h"

class GatewayEvent {
 public:
  static bool Enabled();

  explicit GatewayEvent(std::string name) : name(std::move(name)) { parameters.reserve(MostParameters); }

  // Keys are not copied: each is a literal, or comes from Kept.
  static const char* Kept(std::string key);
  GatewayEvent& operator()(const char* key, JsonValue value);
  // 12.34f stays 12.34, and an enumerator goes by its name.
  GatewayEvent& operator()(const char* key, std::same_as<float> auto value) {
    return (*this)(key, JsonValue(Widened(value)));
  }
  template <class E>
  requires std::is_enum_v<E> GatewayEvent& operator()(const char* key, E value) {
    return (*this)(key, JsonValue(EnumName(value)));
  }

  GatewayEvent& Common();   // version, progress, balances, and who plays
  GatewayEvent& Session();  // the part of these that tells of the installation
  GatewayEvent& MissionName(bool withTutorialParam);
  void Send(Outlet outlet = Outlet::SERVICE);

 private:
  static constexpr std::size_t MostParameters = 56;
  static double Widened(float value);

  std::string name;
  std::vector<std::pair<const char*, JsonValue>> parameters;
};
