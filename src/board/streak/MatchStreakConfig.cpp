#include "board/streak/MatchStreakConfig.h"

#include <algorithm>

#include "data/PlokConfigurations.h"
#include "data/records/MatchStreakJson.h"
#include "shell/MainManager.h"

static const MatchStreakJson& Settings() { return *MainManager::configurations().MatchStreak(); }

int MatchStreakConfig::CoinsRewardAmount() { return Settings().coinsRewardAmount; }
std::string MatchStreakConfig::BonusSequence() { return Settings().bonusSequence; }

std::string MatchStreakConfig::GetLevelBonuses(int currentLevel) {
  for (auto& range : Settings().levelBonusConfigs)
    if (range.lowerLevel <= currentLevel && currentLevel <= range.upperLevel) return range.bonuses;
  return Settings().defaultLevelBonuses;
}

// A bonus that costs no match would pay itself out for ever, and the bar has a cell for each.
int MatchStreakConfig::GetMatchesNeeded(int prizeID) {
  constexpr int Most = 100;
  const auto& settings = Settings();
  auto own = std::ranges::find(settings.matchesNeededConfigs, prizeID, &MatchStreakBonusConfig::bonusId);
  if (own != settings.matchesNeededConfigs.end() && own->matchesNeeded > 0)
    return std::min(own->matchesNeeded, Most);
  std::size_t index = std::size_t(prizeID) - 1;
  return index < settings.defaultMatchesNeeded.size()
             ? std::clamp(settings.defaultMatchesNeeded[index], 1, Most)
             : 1;
}
