#include "map/MapGUILevelExtraButton.h"

#include "data/DataManager.h"
#include "data/PlayerPrefsManager.h"
#include "data/state/LevelState.h"
#include "data/state/MapState.h"
#include "data/state/ProgressState.h"
#include "fx/AtlasGUI2.h"
#include "fx/FxLanguage.h"
#include "fx/GeneralFx.h"
#include "fx/Prefabs.h"
#include "fx/Sounds.h"
#include "fx/WindowFx.h"
#include "level/TabLevelInfoPlay.h"
#include "map/FxStarMapMoveToTournament.h"
#include "map/Map.h"
#include "map/MapGUI.h"

static const Register<MapGUILevelExtraButton> type;

void MapGUILevelExtraButton::Bind(Fields& f) {
  f("popInOut", popInOut)("pumpFx", pumpFx)("cupsTx", cupsTx)("cupT", cupT);
  f("Open", &MapGUILevelExtraButton::Open);
}

bool MapGUILevelExtraButton::ComesWithTheOthers() const { return Map::ShouldShowLevelEndBanner(); }

void MapGUILevelExtraButton::PopIn(float delay) {
  MapGUIButton::PopIn(delay);
  if (pumping.Running()) return;
  cupsTx->SetText(progressState.cups - (mapState.advanceLevelExtra ? 1 : 0));
  // The map runs it: a window may pop this button out meanwhile, and the map would wait for ever.
  if (mapState.advanceLevelExtra) pumping = Map::Instance->StartRoutine(Pump());
}

Routine MapGUILevelExtraButton::Pump() {
  co_await Seconds(1);
  pumpFx->Init();
  if (Sounds::Instance) Sounds::Instance->Play_Score_Reward_Tada();
  auto hud = MapGUI::Instance->Owner();
  const Vec2 cup = cupT->WorldPosition();
  GeneralFx::Wave(hud, cup, {}, AtlasGUI2::state.sprCircle, 1.5f, 2.5f, 5);
  GeneralFx::Wave(hud, cup, {}, AtlasGUI2::state.sprSunrays, 2, 5, 4);
  GeneralFx::FallingStars(hud, cup, 10, 0.5f);
  cupsTx->SetText(progressState.cups);

  if (MapGUI::Instance->ShowsTournament()) {
    co_await SendStarsToTournament();
    co_await Seconds(1);
  }
  addStarsToTournament = 0;
  mapState.advanceLevelExtra = false;
  co_await Seconds(1);
  Map::Instance->ActiveDragAndShowQueue();
}

// They start as a fan, a unit and ten degrees apart.
Routine MapGUILevelExtraButton::SendStarsToTournament() {
  const int stars = addStarsToTournament;
  for (int i = 0; i < stars; i++, addStarsToTournament--) {
    if (i > 0) co_await Seconds(0.2f);
    const float side = float(i) - float(stars - 1) / 2;
    auto star =
        Prefabs::CreatePrefabAt(MapGUI::Instance->Owner(), Owner()->WorldPosition() + Vec2(side, -0.25f), {},
                                AtlasGUI2::state.sprStarLevel);
    star->scale = {0.25f, 0.25f};
    star->angle = side == 0 ? 0 : -10 * Sign(side);
    star->Add<FxStarMapMoveToTournament>()->Init();
  }
}

void MapGUILevelExtraButton::Open() {
  auto data = DataManager::Instance();
  auto& levels = data->levelList;
  if (!Map::Instance->ValidClick() || levels.empty() || !TabLevelInfoPlay::Instance) return;
  StackableWindow::ClickSound();
  Map::Instance->StopInertia();
  auto index = std::size_t(PlayerPrefsManager::state.levelExtraNum - 1);
  if (index >= levels.size()) index = std::size_t(Chance().Range(0, int(levels.size()) - 1));
  auto level = levels[index];
  if (level->num > progressState.worldLevelNum || (!level->loaded && !data->LoadLevelData(*level))) return;
  levelState.currentLevel = CurrentLevelExtra = level;
  levelState.sprGameBackground = Map::Instance->GameBackground(*level->section);
  levelState.isLevelExtra = true;
  TabLevelInfoPlay::Instance->Open(0, true);
}
