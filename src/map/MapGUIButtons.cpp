#include "map/MapGUIButtons.h"

#include "data/GameState.h"
#include "framework/GeneralFunctions.h"
#include "fx/FxLanguage.h"
#include "shell/MainManager.h"

static const Register<MapGUILivesButton> livesType;
static const Register<MapGUICoinsButton> coinsType;

void MapGUILivesButton::Bind(Fields& f) { f("valueTx", valueTx)("timeTx", timeTx)("infiniteOb", infiniteOb); }

void MapGUILivesButton::OnUpdate() {
  auto& game = mainState;
  const bool infinite = game.livesInfiniteRemainingTime > 0;
  const auto time = infinite                                   ? game.livesInfiniteRemainingTime
                    : game.lives < MainManager::livesDefault() ? game.livesNextLifeRemainingTime
                                                               : 0;
  if (shown == game.lives && shownTime == time) return;
  shown = game.lives;
  shownTime = time;
  infiniteOb->SetActive(infinite);
  valueTx->Owner()->SetActive(!infinite);
  valueTx->SetText(game.lives);
  if (time > 0)
    timeTx->SetText(GeneralFunctions::TimeStampToString(time));
  else
    timeTx->SetTagText("FULL");
}

void MapGUICoinsButton::OnEnable() {
  CoinBalance::OnEnable();
  Refresh();
}
