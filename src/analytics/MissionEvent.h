// The analytics record of one level attempt. The board makes it when a level starts and fills it together
// with the panels that offer more moves or leave the level.
#pragma once

#include <string>

#include "data/Level.h"

struct MissionEvent {
  int missionLevelID = 0;
  bool missionStartPowerUpExplodeUsed = false;
  bool missionStartPowerUpHorizontalUsed = false;
  bool missionStartPowerUpVerticalUsed = false;
  int missionStartStars = 0;
  std::string missionStartTimestamp;  // local time, "yyyy-MM-dd HH:mm:ss"
  int missionStartMoves = 0;
  bool PlayingInPlokDash = false;
  int missionPoints = 0;
  int missionLimitPoint1 = 0, missionLimitPoint2 = 0, missionLimitPoint3 = 0;
  int missionPowerUpsUndoUsed = 0;
  int missionPowerUpsVerticalUsed = 0;
  int missionPowerUpsHorizontalUsed = 0;
  int missionPowerUpsExplodeUsed = 0;
  int missionPowerUpsRainbowVerticalUsed = 0;
  int missionPowerUpsRainbowHorizontalUsed = 0;
  int missionPowerUpsRainbowExplodeUsed = 0;
  int missionPowerUpsWildBrickUsed = 0;
  int missionStars = 0;
  float missionDuration = 0;  // seconds of play
  int missionContinuesUsed = 0;
  int missionSpareMoves = 0;
  int missionTotalMoves = 0;
  int missionMatchStreaksAchieved = 0;
  int missionMatchStreakRewardWildBricks = 0;
  int missionMatchStreakRewardRowBlasters = 0;
  int missionMatchStreakRewardColumnBlasters = 0;
  int missionMatchStreakRewardStarBlasters = 0;
  int missionMatchStreakRewardLives = 0;
  int missionMatchStreakRewardUndos = 0;
  int missionMatchStreakRewardCoins = 0;
  std::string missionLoseCondition = "unknown";  // or "full_screen", "moves", "abandon"
  float missionCompletionPercent = 0;            // 0 to 100, two decimals
  int missionBlocks = 0;
  int missionRemainingBlocks = 0;
  int missionMovesToComplete = 0;
  DynamicSeed missionLevelSeed = DynamicSeed::DCBA;
  int missionLevelDF = 0;
};
