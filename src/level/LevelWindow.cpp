#include "level/LevelWindow.h"

#include "board/BoardLook.h"
#include "board/GameControl.h"
#include "data/Level.h"
#include "data/LevelStake.h"
#include "data/state/LevelState.h"
#include "data/state/ProgramState.h"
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

void LevelWindow::Bind(Fields& f) {
  StackableWindow::Bind(f);
  f("titleTx", titleTx)("tabIm", tabIm)("relieveIm", relieveIm);
}

void LevelWindow::StackBeneath() {
  if (!MainManager::Instance) return;
  auto& windows = MainManager::Instance->windowsList;
  UnstackWindow();
  windows.insert(windows.begin(), Ref<StackableWindow>(*this));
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
  programState.scene = scene;
  Scenes::Load(scene);
}

void LevelWindow::LeaveToDash() {
  LevelStake::GiveBack();
  ServiceLocator::Resolve<IDashEventManager>()->QuitLevel();
  GoTo(SceneName::Map);
}

void LevelWindow::ShowLevelTitle() {
  const bool hard = !levelState.isLevelExtra && levelState.currentLevel->hard;
  if (levelState.isLevelExtra)
    titleTx->SetTagText("WALL_LEVEL");
  else
    titleTx->SetTagTextAndValue(hard ? "LEVEL_HARD" : "LEVEL", levelState.currentLevel->num);
  tabIm->sprite = hard ? AtlasGUI2::state.sprTabHardLevel : AtlasGUI2::state.sprTab;
  relieveIm->sprite = hard ? AtlasGUI2::state.sprTabTopHardLevel : AtlasGUI2::state.sprTabTop;
}
