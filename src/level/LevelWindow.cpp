#include "level/LevelWindow.h"

#include "board/BoardLook.h"
#include "board/GameControl.h"
#include "data/GameState.h"
#include "data/Level.h"
#include "engine/Graphic.h"
#include "events/IDashEventManager.h"
#include "fx/AtlasGUI2.h"
#include "fx/FxLanguage.h"
#include "fx/SwingFx.h"
#include "fx/WindowFx.h"
#include "level/GameBottomPanel.h"
#include "level/GameTopPanel.h"
#include "shell/Curtain.h"
#include "shell/MainManager.h"
#include "shell/MainManager.h"

void LevelWindow::Bind(Fields& f) {
  StackableWindow::Bind(f);
  f("titleTx", titleTx)("tabIm", tabIm)("relieveIm", relieveIm);
}

void LevelWindow::ClearTheBoard() {
  if (auto board = Ref<GameControl>(GameControl::Instance)) {
    board->RemoveRemainingRiseAndDropElements();
    board->ShowHideCells(true);
    board->Look().OnBoard(BoardEvent::LEVEL_LEFT);
  }
  if (GameTopPanel::Instance) GameTopPanel::Instance->Close(0);
  if (GameBottomPanel::Instance) GameBottomPanel::Instance->Close(0, false);
}

void LevelWindow::GoTo(const char* scene) {
  if (Curtain::Instance) return Curtain::Instance->GoToScene(scene, true);
  // A level that is tried by itself has no curtain.
  if (!MainManager::Instance || !MainManager::Instance->Enabled()) return;
  mainState.scene = scene;
  Scenes::Load(scene);
}

bool LevelWindow::InDash() {
  auto dash = ServiceLocator::Find<IDashEventManager>();
  return dash && dash->PlayingInTournament();
}

void LevelWindow::LeaveToDash() {
  ServiceLocator::Resolve<IDashEventManager>()->QuitLevel();
  GoTo("Map");
}

bool LevelWindow::HatTrickAtStake() { return MainManager::IsHatTrickEnabled() && mainState.hatTrickItems > 0; }

void LevelWindow::ShowLevelTitle() {
  auto& game = mainState;
  const bool hard = !game.isLevelExtra && game.currentLevel->hard;
  if (game.isLevelExtra)
    titleTx->SetTagText("WALL_LEVEL");
  else
    titleTx->SetTagTextAndValue(hard ? "LEVEL_HARD" : "LEVEL", game.currentLevel->num);
  tabIm->sprite = hard ? AtlasGUI2::state.sprTabHardLevel : AtlasGUI2::state.sprTab;
  relieveIm->sprite = hard ? AtlasGUI2::state.sprTabTopHardLevel : AtlasGUI2::state.sprTabTop;
}
