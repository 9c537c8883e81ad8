// Whether the player must be asked about the sale of personal data, and the answer. The rule is the table
// content/Files/CCPA.json and the player's place; the answer lives in the settings, so that every user of
// this class sees the same one.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "framework/ServiceLocator.h"

class IPrivacyMetadata;
class IUserLocation;

struct CCPAJson {
  struct RegionCode {
    std::string regionCode;
    bool isCCPACompliant = false;  // the question is due there
    void Bind(auto& f) { f("regionCode", regionCode)("isCCPACompliant", isCCPACompliant); }
  };
  struct Countries {  // decided region by region
    std::string countryCode;
    std::vector<RegionCode> regions;
    void Bind(auto& f) { f("countryCode", countryCode)("regions", regions); }
  };
  struct CountryCodes {  // decided as a whole
    std::string countryCode;
    bool isCCPACompliant = false;
    void Bind(auto& f) { f("countryCode", countryCode)("isCCPACompliant", isCCPACompliant); }
  };
  std::vector<Countries> countries;
  std::vector<CountryCodes> countryCodes;
  void Bind(auto& f) { f("countries", countries)("countryCodes", countryCodes); }
};

class CCPAManager final {
 public:
  bool ShouldShowPopup();  // computed once
  void AcceptCCPA();
  void DeclineCCPA();
  void ToggleCCPA();
  void SetCCPA();  // tells the ads service and the statistics

 private:
  // Asked when in doubt: without a table, for places that it doesn't know, and when the region is unknown.
  static bool IsDue(const std::optional<CCPAJson>& table, const std::string& country,
                    const std::string& region);

  LazySLV<IUserLocation> _userLocation;
  LazySLV<IPrivacyMetadata> _adsMetadata;
  std::optional<bool> _showPopup;
};
