// How kind a level is. For the furthest level and for extra levels the seed is carried from attempt to
// attempt and from day to day; older levels keep their own, but never a mean one.
#include "board/GameControl.h"
#include "data/DataManager.h"
#include "data/PlayerPrefsManager.h"
#include "data/state/HatTrickState.h"
#include "data/state/LevelState.h"
#include "data/state/ProgressState.h"
#include "engine/Time.h"
#include "shell/MainManager.h"

// The game clock counts years of 365 days.
static int GameDay() {
  DateTime now = Calendar::Local();
  return now.year * 365 + now.dayOfYear - 1;
}

void GameControl::SetCurrentSeed() {
  const Level& level = *levelState.currentLevel;
  const auto& stored = PlayerPrefsManager::state;
  currentSeedFrequency = 0;
  if (isLevelBonus) {
    currentSeed = DynamicSeed::ADBC;
  } else if (CarriesItsSeed()) {
    int today = GameDay();
    int passed = std::max(0, today - stored.dynamicLastDayPlayed);
    if (passed >= 1) {
      // A new day on the same level makes it easier.
      PlayerPrefsManager::SetDynamicLastDayPlayed(today, passed);
      bool manyLost = stored.dynamicLivesLost > level.difficulty;
      int days = stored.dynamicDaysOnLevel;
      if (days > 2 || (days == 2 && manyLost))
        PlayerPrefsManager::SetDynamicSeed(DynamicSeed::ABC, 1);
      else if (days == 2)
        PlayerPrefsManager::SetDynamicSeed(DynamicSeed::ABC, 2);
      else if (manyLost)
        PlayerPrefsManager::SetDynamicSeedReduce(1, 0);
    }
    currentSeed = stored.dynamicSeed;
    currentSeedFrequency = stored.dynamicSeedFrequency;
  } else {
    currentSeed = std::min(level.seed, DynamicSeed::ADBC);
  }
  missionEvents.missionLevelSeed = currentSeed;
}

void GameControl::ReduceCurrentSeed() {
  currentSeed = DynamicSeed::ABC;
  currentSeedCounter = 0;
  currentSeedFrequency = currentSeedFrequency == 0 ? 2 : 1;
  if (CarriesItsSeed()) {
    PlayerPrefsManager::SetDynamicSeed(currentSeed, currentSeedFrequency);
    PlayerPrefsManager::SetDynamicContinuesOnLevel();
  }
  missionEvents.missionLevelSeed = DynamicSeed::ABC;
}

void GameControl::SetCurrentSeedCheat(int seedId) {
  currentSeed = DynamicSeed(std::clamp(seedId, 0, 5));
  currentSeedFrequency = currentSeed == DynamicSeed::ABC ? 1 : 0;
}

// The seed of the next level after a win. By now the world has advanced to it.
static int SeedAfterWin(const IDataManager* data, bool isLevelExtra) {
  const auto& stored = PlayerPrefsManager::state;
  const Level* next = nullptr;
  if (data) {
    std::size_t index = std::size_t(isLevelExtra ? stored.levelExtraNum - 1 : progressState.worldLevelId);
    // The world's last level counts as unknown.
    if (index < data->levelList.size() && (isLevelExtra || index + 1 < data->levelList.size()))
      next = data->levelList[index].get();
  }
  int seed = next ? int(next->seed) : int(DynamicSeed::ADBC);
  if (isLevelExtra) seed = std::max(4, seed);
  if (seed == 0) return seed;

  if (stored.dynamicEasyOn > 0) {
    PlayerPrefsManager::SetDynamicEasyOn(-1);
    return std::max(1, seed - 2);
  }
  if (stored.dynamicContinuesOnLevel > 0) return next && next->hard ? 3 : 1;
  int lost = stored.dynamicLivesLost, lost1 = stored.dynamicLivesLostOnLevel1Before,
      lost2 = stored.dynamicLivesLostOnLevel2Before, lost3 = stored.dynamicLivesLostOnLevel3Before,
      lost4 = stored.dynamicLivesLostOnLevel4Before;
  if (lost > 4 || lost1 > 9 || lost2 > 14 || lost3 > 19 || lost4 > 24) return 1;
  if (lost + lost1 >= 5) return std::min(3, seed);
  if (lost + lost1 + lost2 + lost3 <= 4 && lost <= 2 && progressState.worldLevelId >= 45 &&
      progressState.worldLevelId - stored.purchaseIAPLastBuyWorldLevel >= 11)
    return 5;
  return seed;
}

void GameControl::UpdateDynamic(bool completed) {
  if (!CarriesItsSeed()) return;
  const auto& stored = PlayerPrefsManager::state;
  if (completed) {
    int seed = SeedAfterWin(Data(), isLevelExtra);
    if (hatTrickState.hatTrickItems > 1 && MainManager::IsHatTrickEnabled())
      seed = std::max(hatTrickState.hatTrickItems > 2 ? 5 : 4, seed);
    PlayerPrefsManager::SetDynamicLevelCompleted(DynamicSeed(seed), 0);
    return;
  }
  if (_gamePotline->pot > 0) return;
  const Level& level = *levelState.currentLevel;
  bool manyLost = stored.dynamicLivesLost > level.difficulty;
  int needed = missionEvents.missionMovesToComplete;
  bool milestone = level.num % 5 == 0;
  if (!manyLost && needed < 6) return;
  int seed = int(stored.dynamicSeed);
  if (seed <= 1 && (!milestone || stored.dynamicDaysOnLevel > 1 || needed > 5))
    PlayerPrefsManager::SetDynamicSeedReduce(1, 0);
  else if (seed >= 4)
    PlayerPrefsManager::SetDynamicSeedReduce(1, 3);
  else if (manyLost && (needed > 5 || !milestone))
    PlayerPrefsManager::SetDynamicSeedReduce(1, 1);
}
