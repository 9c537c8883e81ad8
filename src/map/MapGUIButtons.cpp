#include "map/MapGUIButtons.h"

#include "data/GameState.h"
#include "framework/GeneralFunctions.h"
#include "fx/AtlasGUI2.h"
#include "fx/FxBounce.h"
#include "fx/FxLanguage.h"
#include "fx/GeneralFx.h"
#include "fx/Sounds.h"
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

void MapGUICoinsButton::Bind(Fields& f) { f("coinT", coinT)("valueTx", valueTx)("bounce", bounce); }

void MapGUICoinsButton::OnUpdate() {
  const int coins = std::max(0, MainManager::coins() - mainState.flyingCoins);
  if (std::exchange(shown, coins) != coins) valueTx->SetText(GeneralFunctions::CultureNumberToString(coins));
}

void MapGUICoinsButton::IncVirtual(int) {
  if (Sounds::Instance) Sounds::Instance->Play_Coin_Count();
  GeneralFx::RazireStars(coinT, CoinPlace(), {}, AtlasGUI2::state.sprStarWhite, 2, 0.2f, 0.1f, 1, 0.4f,
                         false);
  bounce->Init();
}
