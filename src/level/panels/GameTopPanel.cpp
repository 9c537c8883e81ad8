#include "level/GameTopPanel.h"

#include "fx/WindowFx.h"
#include "level/GameBonusTimerAndCoins.h"
#include "level/panels/GameScore.h"
#include "messages/Level.h"

static const Register<GameTopPanel> type;

void GameTopPanel::Bind(Fields& f) { f("tabInOut", tabInOut); }

void GameTopPanel::Open(float delay) {
  if (tabInOut) tabInOut->Open(delay);
  if (GameScore::Instance) GameScore::Instance->Owner()->SetActive(!BonusLevel());
  if (GameBonusTimerAndCoins::Instance) GameBonusTimerAndCoins::Instance->Owner()->SetActive(BonusLevel());
  if (hub) hub->SendMessage(TopPannelTransitionMessage(*this, true));
}

void GameTopPanel::Close(float delay) {
  if (tabInOut) tabInOut->Close(delay);
  if (hub) hub->SendMessage(TopPannelTransitionMessage(*this, false));
}
