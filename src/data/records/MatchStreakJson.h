// The bonuses for matches in a row: which come when, and how many matches each needs. Lists of bonus ids
// (MatchStreakBonusTypes) are texts with commas.
#pragma once

#include "data/records/Record.h"

struct MatchStreakLevelConfig {
  std::string bonuses;
  int lowerLevel = 0, upperLevel = 0;  // level numbers, both included
  bool operator==(const MatchStreakLevelConfig&) const = default;
  void Bind(auto& f) { f("bonuses", bonuses)("lowerLevel", lowerLevel)("upperLevel", upperLevel); }
};
struct MatchStreakBonusConfig {
  int bonusId = 0;
  int matchesNeeded = 0;  // 0 or less: the default of the bonus
  bool operator==(const MatchStreakBonusConfig&) const = default;
  void Bind(auto& f) { f("bonusId", bonusId)("matchesNeeded", matchesNeeded); }
};

struct MatchStreakJson : ConfigurationRecord {
  int coinsRewardAmount = 0;
  std::string bonusSequence;              // the order in which bonuses are offered, again and again
  std::string defaultLevelBonuses;        // allowed where no range of levels applies
  std::vector<int> defaultMatchesNeeded;  // of bonus id 1, 2, …
  std::vector<MatchStreakLevelConfig> levelBonusConfigs;
  std::vector<MatchStreakBonusConfig> matchesNeededConfigs;

  bool IsConsumable() const { return !defaultMatchesNeeded.empty(); }
  bool operator==(const MatchStreakJson&) const = default;
  void Bind(auto& f) {
    f("versionData", versionData)("coinsRewardAmount", coinsRewardAmount)("bonusSequence", bonusSequence);
    f("defaultLevelBonuses", defaultLevelBonuses)("defaultMatchesNeeded", defaultMatchesNeeded);
    f("levelBonusConfigs", levelBonusConfigs)("matchesNeededConfigs", matchesNeededConfigs);
    f("segmentId", segmentId);
  }
};
