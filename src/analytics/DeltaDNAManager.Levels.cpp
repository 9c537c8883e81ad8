#include "analytics/DeltaDNAManager.h"
#include "analytics/GatewayEvent.h"
#include "analytics/MissionEvent.h"
#include "data/state/LevelState.h"
#include "data/state/LivesState.h"
#include "engine/Device.h"

namespace {

// An attempt as it is at the moment of its event.
struct Attempt : MissionEvent {
  int lives;  // -1: unlimited
};

void Started(GatewayEvent& add, const Attempt& m) {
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
}

void Terminated(GatewayEvent& add, const Attempt& m) {
  Started(add, m);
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
  add("missionLives", m.lives);
}

void Completed(GatewayEvent& add, const Attempt& m) {
  Terminated(add, m);
  add("missionStars", m.missionStars);
  add("missionStarsAdded", m.missionStars - m.missionStartStars);
}

void Lost(GatewayEvent& add, const Attempt& m) {
  Terminated(add, m);
  add("missionLoseCondition", m.missionLoseCondition);
  add("missionCompletionPercent", m.missionCompletionPercent);
  add("missionRemainingBlocks", m.missionRemainingBlocks);
}

void Tell(const char* name, const MissionEvent& mission, auto fill) {
  if (!GatewayEvent::Enabled()) return;
  Attempt attempt{mission, livesState.livesInfiniteRemainingTime > 0 ? -1 : livesState.lives};
  GatewayEvent event(name);
  event.Common().MissionName(true);
  event.Later([fill, attempt = std::move(attempt)](GatewayEvent& add) { fill(add, attempt); }).Send();
}

}  // namespace

void DeltaDNAManager::EventMissionStarted(const MissionEvent& mission) {
  Tell("missionStarted", mission, Started);
}

void DeltaDNAManager::EventMissionCompleted(const MissionEvent& mission) {
  Tell("missionCompleted", mission, Completed);
}

void DeltaDNAManager::EventMissionFailed(const MissionEvent& mission) {
  Tell("missionFailed", mission, Lost);
}

void DeltaDNAManager::EventMissionContinue(const MissionEvent& mission, bool adviceShown) {
  Tell("useContinue", mission, [adviceShown](GatewayEvent& add, const Attempt& attempt) {
    Lost(add, attempt);
    add("continueAdvice", adviceShown);
  });
}

void DeltaDNAManager::EventUseCombine(bool accepted) {
  if (!GatewayEvent::Enabled()) return;
  GatewayEvent add("useCombine");
  add("clientVersion", Device::AppVersion()).Session().MissionName(false);
  add("missionLevelID", levelState.currentLevel ? levelState.currentLevel->worldLevelId : 0);
  add("combineAdvice", accepted).Send();
}
