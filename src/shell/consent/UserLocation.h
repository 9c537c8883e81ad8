// The player's country and region, asked once on the first launch. They decide whether the CCPA screen is
// due.
#pragma once

#include <optional>
#include <string>

// Also the answer of the service that knows them.
struct LocationJson {
  std::optional<std::string> countryCode, region;  // none: not known yet
  void Bind(auto& f) { f("countryCode", countryCode)("region", region); }
};

class IUserLocation {
 public:
  virtual ~IUserLocation() = default;
  virtual const LocationJson&
  GetLocationJson() = 0;  // what an earlier launch stored, where this one was not told
  virtual void SetLocationJson(std::optional<std::string> countryCode,
                               std::optional<std::string> regionCode) = 0;
};

class UserLocation final : public IUserLocation {
 public:
  const LocationJson& GetLocationJson() override;
  void SetLocationJson(std::optional<std::string> countryCode,
                       std::optional<std::string> regionCode) override;

 private:
  LocationJson _locationJson;
};
