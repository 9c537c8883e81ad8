#include "level/TabGameLevelAssistant.h"

#include "analytics/DeltaDNAManager.h"
#include "board/GameControl.h"
#include "data/PlayerPrefsManager.h"
#include "fx/Sounds.h"
#include "fx/SwingFx.h"
#include "level/Plokie.h"

static const Register<TabGameLevelAssistant> type;

void TabGameLevelAssistant::Bind(Fields& f) {
  using T = TabGameLevelAssistant;
  f("fxMoveInOut", fxMoveInOut)("Yes", &T::Yes)("No", &T::No)("Close", &T::Close);
}

void TabGameLevelAssistant::Open(float delay) {
  fxMoveInOut->MoveIn(delay);
  StackWindow();
  if (Plokie::Instance) Plokie::Instance->newBubble("ASSISTANT_PLOKIE", true, false, PlokieState::NONE);
}

void TabGameLevelAssistant::Answer(bool help) {
  PlayerPrefsManager::SetSettingsPlokieMatchHelp(help);
  DeltaDNAManager::EventUseCombine(help);
  if (help) GameControl::Instance->GameAssistant();
  Close();
}

void TabGameLevelAssistant::Close() {
  if (Sounds::Instance) Sounds::Instance->Play_Click_General();
  if (Plokie::Instance) Plokie::Instance->Close();
  fxMoveInOut->MoveOut();
  UnstackWindow();
  GameControl::Instance->ShowStartingBanner(true);
}
