#include "level/TabGameLevelOutOfMoves.h"

#include "board/GameControl.h"
#include "data/GameState.h"
#include "data/PlokConfigurations.h"
#include "economy/Spending.h"
#include "engine/Time.h"
#include "engine/Widgets.h"
#include "fx/FxLanguage.h"
#include "level/TabGameLevelFailed.h"
#include "messages/Level.h"
#include "shell/MainManager.h"

static const Register<TabGameLevelOutOfMoves> type;

namespace {
constexpr const char* Prices[] = {"extraMoves1", "extraMoves2", "extraMoves3"};
constexpr int ExtraScore[] = {500, 1000};  // with the first continue and the second
}  // namespace

void TabGameLevelOutOfMoves::Bind(Fields& f) {
  LevelWindow::Bind(f);
  f("_movesTx", _movesTx)("_costTx", _costTx)("_movesLeftTx", _movesLeftTx)("_buttonBuy", _buttonBuy);
  f("OnContinue", &TabGameLevelOutOfMoves::OnContinue);
}

void TabGameLevelOutOfMoves::OnEnable() {
  if (hub) hub->Subscribe<ShowLevelOutOfMoves>(*this, &TabGameLevelOutOfMoves::OnShowLevelOutOfMoves);
}
void TabGameLevelOutOfMoves::OnDisable() {
  if (hub) hub->UnsubscribeAll(*this);
}

void TabGameLevelOutOfMoves::OnShowLevelOutOfMoves(const ShowLevelOutOfMoves& message) {
  if (message.ShouldShow)
    Open();
  else
    Hide();
}

void TabGameLevelOutOfMoves::SetPrice() {
  auto item =
      MainManager::configurations().SoftCurrencies()->GetItem(Prices[std::min(consecutiveContinues, 2)]);
  if (item) cost = item->cost, moves = item->amount;
}

void TabGameLevelOutOfMoves::Open() {
  if (IsOpen()) return;
  Time::SetTargetFrameRate(MainManager::FRAME_RATE_AVERAGE);
  SetPrice();
  _costTx->SetText(cost);
  _movesTx->SetTagTextAndValue("MORE_MOVES", moves);
  _buttonBuy->interactable = MainManager::coins() >= cost;
  const int needed = GameControl::Instance->missionEvents.missionMovesToComplete;
  const bool close = needed > 0 && moves >= needed + 2;
  _movesLeftTx->Owner()->SetActive(close);
  if (close)
    _movesLeftTx->SetTagTextAndValue(needed == 1 ? "SO_CLOSE_LONG_SINGULAR" : "SO_CLOSE_LONG", needed);
  Tell<ShowGameBottomPanelMessage>(false, 0.0f, false);
  Enter(0.4f);
}

void TabGameLevelOutOfMoves::Hide() {
  if (!Leave()) return;
  Time::SetTargetFrameRate(MainManager::FRAME_RATE_HIGH);
  GameControl& board = *GameControl::Instance;
  board.missionEvents.missionContinuesUsed++;
  board.ContinuePressed();
  if (mainState.worldLevelNum > 4) Tell<ShowGameBottomPanelMessage>(true, 0.0f, false);
}

void TabGameLevelOutOfMoves::OnContinue(bool sound) {
  if (!IsOpen() || MainManager::coins() < cost) return;
  if (sound) ClickSound();
  MainManager::SetCoinsSpent(cost, BuyType::CONTINUE, 1, TabPath::GAME_OOMOVES_CONTINUE,
                             mainState.PlayingInTornament);
  GamePotline::Instance->SetPotValue(moves, true);
  GameControl& board = *GameControl::Instance;
  board.ReduceCurrentSeed();
  if (consecutiveContinues < 2) GameControl::Instance->AddScore(ExtraScore[consecutiveContinues]);
  if (consecutiveContinues > 0) board.Locate(std::min(consecutiveContinues, 2));  // free blasters
  consecutiveContinues++;
  Hide();
}

void TabGameLevelOutOfMoves::CloseX() {
  if (!Leave()) return;
  ClickCloseSound();
  MainManager::ResetHatTrick();
  ClearTheBoard();
  TabGameLevelFailed::ProcessLevelFailure();
  GoTo("Map");
}
