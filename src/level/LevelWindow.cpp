#include "level/LevelWindow.h"

#include "board/GameControl.h"
#include "data/GameState.h"
#include "data/Level.h"
#include "engine/Graphic.h"
#include "fx/AtlasGUI2.h"
#include "fx/FxLanguage.h"
#include "fx/SwingFx.h"
#include "fx/WindowFx.h"
#include "level/GameBottomPanel.h"
#include "level/GameTopPanel.h"
#include "shell/Curtain.h"

void LevelWindow::Bind(Fields& f) {
  StackableWindow::Bind(f);
  f("titleTx", titleTx)("tabIm", tabIm);
}

void LevelWindow::ClearTheBoard() {
  if (auto board = Ref<GameControl>(GameControl::Instance)) {
    board->RemoveRemainingRiseAndDropElements();
    board->ShowHideCells(true);
    if (auto swing = board->gameBoardInOut ? board->gameBoardInOut->Get<FxMoveInOutTabRadial>() : nullptr)
      swing->MoveOut();
  }
  if (GameTopPanel::Instance) GameTopPanel::Instance->Close(0);
  if (GameBottomPanel::Instance) GameBottomPanel::Instance->Close(0, false);
}

void LevelWindow::GoTo(const char* scene) {
  if (Curtain::Instance) Curtain::Instance->GoToScene(scene, true);
}

void LevelWindow::ShowLevelTitle() {
  auto& game = mainState;
  const bool hard = !game.isLevelExtra && game.currentLevel->hard;
  if (game.isLevelExtra)
    titleTx->SetTagText("WALL_LEVEL");
  else
    titleTx->SetTagTextAndValue(hard ? "LEVEL_HARD" : "LEVEL", game.currentLevel->num);
  tabIm->sprite = hard ? AtlasGUI2::state.sprTabHardLevel : AtlasGUI2::state.sprTab;
}
