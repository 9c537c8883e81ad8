// Which bonuses a streak of matches brings on which levels, and how many matches each needs. Bonus ids are
// MatchStreakBonusTypes.
#pragma once

#include <string>

class IMatchStreakConfig {
 public:
  virtual ~IMatchStreakConfig() = default;
  virtual int CoinsRewardAmount() = 0;
  virtual std::string BonusSequence() = 0;     // ids with commas, offered again and again
  virtual int MatchStreakTutorialLevel() = 0;  // the first level with a streak
  virtual std::string GetLevelBonuses(int currentLevel) = 0;
  virtual int GetMatchesNeeded(int prizeID) = 0;  // at least 1
};

class MatchStreakConfig final : public IMatchStreakConfig {
 public:
  int CoinsRewardAmount() override;
  std::string BonusSequence() override;
  int MatchStreakTutorialLevel() override { return 12; }
  std::string GetLevelBonuses(int currentLevel) override;
  int GetMatchesNeeded(int prizeID) override;
};
