// The coins that won levels put aside for the player to buy.
#pragma once

#include "data/records/Record.h"

struct PiggyBank : ConfigurationRecord {
  int maximumBankSize = 0;
  int minimumBreakPoint = 0;  // the least balance that can be bought
  int coinsPerLevel = 0;
  int coinsPerBooster = 0;       // for each one used in the level
  int unlockedOnLevel = 0;       // a level number
  int bonusLevelMultiplier = 0;  // of the coins collected in a bonus level

  bool operator==(const PiggyBank&) const = default;
  void Bind(auto& f) {
    f("versionData", versionData)("maximumBankSize", maximumBankSize)("minimumBreakPoint", minimumBreakPoint);
    f("coinsPerLevel", coinsPerLevel)("coinsPerBooster", coinsPerBooster)("unlockedOnLevel", unlockedOnLevel);
    f("bonusLevelMultiplier", bonusLevelMultiplier)("segmentId", segmentId);
  }
};
