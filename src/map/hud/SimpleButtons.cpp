#include "map/hud/SimpleButtons.h"

#include "data/state/ProgressState.h"
#include "events/IStarTournamentConfig.h"
#include "events/IStarTournamentManager.h"
#include "fx/WindowFx.h"
#include "shell/MainManager.h"
#include "shell/PopupManager.h"
#include "shell/TabConfig.h"

static const Register<MapGUIConfigButton> configType;
static const Register<MapGUILeaderboardsButton> leaderboardsType;

void MapGUIConfigButton::Bind(Fields& f) { f("popInOut", popInOut)("Open", &MapGUIConfigButton::Open); }

void MapGUIConfigButton::Open() {
  if (TabConfig::Instance) TabConfig::Instance->Open();
}

void MapGUILeaderboardsButton::Bind(Fields& f) {
  f("popInOut", popInOut)("Open", &MapGUILeaderboardsButton::Open);
}

bool MapGUILeaderboardsButton::ComesWithTheOthers() const {
  const auto state = LazySLV<IStarTournamentManager>()->StarTournamentState();
  return progressState.worldLevelNum >= LazySLV<IStarTournamentConfig>()->MinLevel() &&
         MainManager::UserNameSet() && state != StarTournamentState::None &&
         state != StarTournamentState::Joining;
}

// Not during the map's opening: the next level's panel would come up beneath the boards.
void MapGUILeaderboardsButton::Open() {
  if (TakesTap()) PopupManager::Instance()->Open(PopupName::UILeaderboards);
}
