// An event of the analytics service while it is put together: what the sources of DeltaDNAManager share.
//   GatewayEvent("shopOpen").Common()("shopOpenSource", source).Send();
#pragma once

#include "analytics/AnalyticsSink.h"
#include "engine/Enum.h"

class GatewayEvent {
 public:
  static bool Enabled();

  explicit GatewayEvent(std::string name) : name(std::move(name)) { parameters.reserve(UsualParameters); }

  // Keys are not copied: each is a literal, or comes from Kept (main thread).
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
  // The last parameters of a long event, which are added off the frame: `rest` must own what it tells.
  GatewayEvent& Later(std::function<void(GatewayEvent&)> rest);
  void Send(Outlet outlet = Outlet::SERVICE);

 private:
  static constexpr std::size_t UsualParameters = 16;
  static double Widened(float value);
  void SetAll(JsonValue& object) const;

  std::string name;
  std::vector<std::pair<const char*, JsonValue>> parameters;
  std::function<void(GatewayEvent&)> later;
};
