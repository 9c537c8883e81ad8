#include "shell/consent/UserLocation.h"

#include "data/PlayerPrefsManager.h"

const LocationJson& UserLocation::GetLocationJson() {
  auto& prefs = PlayerPrefsManager::state;
  if (!_locationJson.countryCode || !_locationJson.region)
    _locationJson = {prefs.ccpaCountryCode, prefs.ccpaRegion};
  return _locationJson;
}

void UserLocation::SetLocationJson(std::optional<std::string> countryCode,
                                   std::optional<std::string> regionCode) {
  _locationJson = {std::move(countryCode), std::move(regionCode)};
}
