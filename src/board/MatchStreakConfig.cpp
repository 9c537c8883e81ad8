#include "board/MatchStreakConfig.h"

#include <algorithm>

#include "data/PlokConfigurations.h"
#include "shell/MainManager.h"

static const MatchStreakJson& Record() { return *MainManager::configurations().MatchStreak(); }

int MatchStreakConfig::CoinsRewardAmount() { return Record().coinsRewardAmount; }
std::string MatchStreakConfig::BonusSequence() { return Record().bonusSequence; }

std::string MatchStreakConfig::GetLevelBonuses(int currentLevel) {
  for (auto& range : Record().levelBonusConfigs)
    if (range.lowerLevel <= currentLevel && currentLevel <= range.upperLevel) return range.bonuses;
  return Record().defaultLevelBonuses;
}

// A bonus that costs no match would pay itself out for ever.
int MatchStreakConfig::GetMatchesNeeded(int prizeID) {
  const auto& record = Record();
  auto own = std::ranges::find(record.matchesNeededConfigs, prizeID, &MatchStreakBonusConfig::bonusId);
  if (own != record.matchesNeededConfigs.end() && own->matchesNeeded > 0) return own->matchesNeeded;
  std::size_t index = std::size_t(prizeID) - 1;
  return index < record.defaultMatchesNeeded.size() ? std::max(1, record.defaultMatchesNeeded[index]) : 1;
}
