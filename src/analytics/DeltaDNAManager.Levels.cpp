#include "analytics/DeltaDNAManager.h"
#include "analytics/GatewayEvent.h"
#include "analytics/MissionEvent.h"
#include "data/GameState.h"
#include "engine/Device.h"

namespace {

GatewayEvent Started(const char* name, const MissionEvent& m) {
  GatewayEvent add(name);
  add.Common().MissionName(true);
  add("missionLevelID", m.missionLevelID);
  add("missionStartPowerUpExplodeUsed", m.missionStartPowerUpExplodeUsed);
  add("missionStartPowerUpHorizontalUsed", m.missionStartPowerUpHorizontalUsed);
  add("missionStartPowerUpVerticalUsed", m.missionStartPowerUpVerticalUsed);
  add("missionStartStars", m.missionStartStars);
  add("missionStartTimestamp", m.missionStartTimestamp);
  add("missionStartMoves", m.missionStartMoves);
  add("missionBlocks", m.missionBlocks);
  add("missionLevelSeed", m.missionLevelSeed);
  add("missionLevelDF", m.missionLevelDF);
  add("playingPlokiDash", m.PlayingInPlokDash);
  return add;
}

GatewayEvent Terminated(const char* name, const MissionEvent& m) {
  GatewayEvent add = Started(name, m);
  add("missionPoints", m.missionPoints);
  add("missionLimitPoint1", m.missionLimitPoint1);
  add("missionLimitPoint2", m.missionLimitPoint2);
  add("missionLimitPoint3", m.missionLimitPoint3);
  add("missionPowerUpsUndoUsed", m.missionPowerUpsUndoUsed);
  add("missionPowerUpsVerticalUsed", m.missionPowerUpsVerticalUsed);
  add("missionPowerUpsHorizontalUsed", m.missionPowerUpsHorizontalUsed);
  add("missionPowerUpsExplodeUsed", m.missionPowerUpsExplodeUsed);
  add("missionPowerUpsRainbowVerticalUsed", m.missionPowerUpsRainbowVerticalUsed);
  add("missionPowerUpsRainbowHorizontalUsed", m.missionPowerUpsRainbowHorizontalUsed);
  add("missionPowerUpsRainbowExplodeUsed", m.missionPowerUpsRainbowExplodeUsed);
  add("missionPowerUpsWildBrickUsed", m.missionPowerUpsWildBrickUsed);
  add("missionMatchStreaksAchieved", m.missionMatchStreaksAchieved);
  add("missionMatchStreakRewardCoins", m.missionMatchStreakRewardCoins);
  add("missionMatchStreakRewardLives", m.missionMatchStreakRewardLives);
  add("missionMatchStreakRewardUndos", m.missionMatchStreakRewardUndos);
  add("missionMatchStreakRewardColumnBlasters", m.missionMatchStreakRewardColumnBlasters);
  add("missionMatchStreakRewardRowBlasters", m.missionMatchStreakRewardRowBlasters);
  add("missionMatchStreakRewardStarBlasters", m.missionMatchStreakRewardStarBlasters);
  add("missionMatchStreakRewardWildBricks", m.missionMatchStreakRewardWildBricks);
  add("missionDuration", m.missionDuration);
  add("missionContinuesUsed", m.missionContinuesUsed);
  add("missionSpareMoves", m.missionSpareMoves);
  add("missionTotalMoves", m.missionTotalMoves);
  add("missionMovesToComplete", m.missionMovesToComplete);
  add("missionLives", mainState.livesInfiniteRemainingTime > 0 ? -1 : mainState.lives);
  return add;
}

GatewayEvent Lost(const char* name, const MissionEvent& m) {
  GatewayEvent add = Terminated(name, m);
  add("missionLoseCondition", m.missionLoseCondition);
  add("missionCompletionPercent", m.missionCompletionPercent);
  add("missionRemainingBlocks", m.missionRemainingBlocks);
  return add;
}

}  // namespace

void DeltaDNAManager::EventMissionStarted(const MissionEvent& mission) {
  if (GatewayEvent::Enabled()) Started("missionStarted", mission).Send();
}

void DeltaDNAManager::EventMissionCompleted(const MissionEvent& mission) {
  if (!GatewayEvent::Enabled()) return;
  GatewayEvent add = Terminated("missionCompleted", mission);
  add("missionStars", mission.missionStars);
  add("missionStarsAdded", mission.missionStars - mission.missionStartStars).Send();
}

void DeltaDNAManager::EventMissionFailed(const MissionEvent& mission) {
  if (GatewayEvent::Enabled()) Lost("missionFailed", mission).Send();
}

void DeltaDNAManager::EventMissionContinue(const MissionEvent& mission, bool adviceShown) {
  if (GatewayEvent::Enabled()) Lost("useContinue", mission)("continueAdvice", adviceShown).Send();
}

void DeltaDNAManager::EventUseCombine(bool accepted) {
  if (!GatewayEvent::Enabled()) return;
  GatewayEvent add("useCombine");
  add("clientVersion", Device::AppVersion()).Session().MissionName(false);
  add("missionLevelID", mainState.currentLevel ? mainState.currentLevel->worldLevelId : 0);
  add("combineAdvice", accepted).Send();
}
