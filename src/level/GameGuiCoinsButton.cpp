#include "level/GameGuiCoinsButton.h"

#include "analytics/DeltaDNAManager.h"
#include "analytics/EngineAnalytics.h"
#include "board/GameControl.h"
#include "data/GameState.h"
#include "economy/Spending.h"
#include "engine/Time.h"
#include "framework/GeneralFunctions.h"
#include "fx/AtlasGUI2.h"
#include "fx/FxBounce.h"
#include "fx/FxLanguage.h"
#include "fx/GeneralFx.h"
#include "fx/Sounds.h"
#include "fx/WindowFx.h"
#include "messages/Coins.h"
#include "shell/MainManager.h"
#include "shell/PopupManager.h"
#include "store/CoinStoreOpening.h"
#include "store/IStoreCatalogue.h"
#include "store/IStoreWindow.h"

static const Register<GameGuiCoinsButton> type;

static constexpr float LongestWait = 3;     // seconds, for coins that never arrive
static constexpr int FirstLevelWithStore = 6;

void GameGuiCoinsButton::Bind(Fields& f) {
  f("popInOut", popInOut)("coinT", coinT)("plusObj", plusObj)("valueTx", valueTx)("bounce", bounce);
  f("animationCurve", animationCurve)("animLength", animLength)("animStep", animStep);
  f("Open", &GameGuiCoinsButton::Open);
}

void GameGuiCoinsButton::OnEnable() {
  if (hub) hub->Subscribe<UpdateCoinsBalanceMessage>(*this, &GameGuiCoinsButton::OnCoinValueUpdated);
  GameControl::OnTutorialFinished.Add(*this, &GameGuiCoinsButton::SetPlusObject);
}

void GameGuiCoinsButton::OnDisable() {
  if (hub) hub->UnsubscribeAll(*this);
  GameControl::OnTutorialFinished.Remove(*this, &GameGuiCoinsButton::SetPlusObject);
  animCoinNumber = false;
}

void GameGuiCoinsButton::Init() {
  if (GameControl::Instance && GameControl::Instance->isLevelBonus)
    PopOut(0);
  else
    PopIn(0);
}

void GameGuiCoinsButton::PopIn(float delay) {
  if (popInOut) popInOut->Open(delay);
  if (std::exchange(fromHomeScene, false))
    SetCoinsText();
  else
    Set(false, true);
  SetPlusObject();
}

void GameGuiCoinsButton::PopOut(float delay) {
  if (popInOut) popInOut->Close(delay);
}

void GameGuiCoinsButton::SetCoinsText() {
  currentCoins = MainManager::coins();
  if (valueTx) valueTx->SetText(GeneralFunctions::CultureNumberToString(currentCoins));
}

void GameGuiCoinsButton::OnCoinValueUpdated(const UpdateCoinsBalanceMessage& message) {
  Set(message.pumpIt, message.timeOut);
}

void GameGuiCoinsButton::Set(bool pumpit, bool timeOut) {
  int flying = mainState.flyingCoins;
  if (!animCoinNumber) {
    waitFlyingCoins = flying > 0 || setFlyingCoins > 0;
    if (!Owner()->ActiveInTree())
      setFlyingCoins = flying;
    else if (MainManager::coins() > currentCoins)
      StartRoutine(CountUp(timeOut));
    else if (MainManager::coins() < currentCoins)
      SetCoinsText();
  }
  if (!pumpit) return;
  if (Sounds::Instance) Sounds::Instance->Play_Coin_Count();
  if (bounce) bounce->Init();
}

// Always towards the balance of the moment: more may come in meanwhile.
Routine GameGuiCoinsButton::CountUp(bool timeOut) {
  animCoinNumber = true;
  for (float waited = 0; waitFlyingCoins && !(timeOut && waited >= LongestWait); waited += Time::Delta())
    co_await NextFrame();
  int shown = currentCoins;
  float nextStep = 0;
  for (float elapsed = 0; elapsed < animLength; elapsed += Time::Delta()) {
    if (elapsed >= nextStep) {
      nextStep += animStep;
      float share = elapsed / animLength;
      if (!animationCurve.key.empty()) share = animationCurve.Evaluate(share);
      int now = int(std::floor(Lerp(float(currentCoins), float(MainManager::coins()), share)));
      if (now > shown && valueTx) valueTx->SetText(GeneralFunctions::CultureNumberToString(shown = now));
    }
    co_await NextFrame();
  }
  SetCoinsText();
  animCoinNumber = false;
  setFlyingCoins = 0;
}

Vec2 GameGuiCoinsButton::CoinPlace() const { return (coinT ? coinT : Owner())->WorldPosition(); }

void GameGuiCoinsButton::IncVirtual(int) {
  waitFlyingCoins = false;
  if (Sounds::Instance) Sounds::Instance->Play_Coin_Count();
  GeneralFx::RazireStars(coinT, CoinPlace(), {}, AtlasGUI2::state.sprStarWhite, 2, 0.2f, 0.1f, 1, 0.4f, false);
  if (bounce) bounce->Init();
}

bool GameGuiCoinsButton::TakesTaps() const {
  return mainState.worldLevelNum >= FirstLevelWithStore &&
         !(GameControl::Instance && GameControl::Instance->gameState == GameState::TUTORIAL);
}

void GameGuiCoinsButton::SetPlusObject() {
  if (plusObj) plusObj->SetActive(TakesTaps());
}

void GameGuiCoinsButton::Open() {
  if (!TakesTaps()) return;
  if (Sounds::Instance) Sounds::Instance->Play_Click_General();
  auto catalogue = ServiceLocator::Find<IStoreCatalogue>();
  if (IStoreWindow::AnyOpen() || !catalogue || !catalogue->StoreAvailable()) return;
  EngineAnalytics::ReportStoreOpenFromGame();
  DeltaDNAManager::EventOpenShop(SHOP_OPEN_SOURCE::Game);
  if (auto popups = PopupManager::Instance()) popups->Open(PopupName::CoinStore, CoinStoreOpening{.tabPath = TabPath::NONE});
}

bool GameGuiCoinsButton::IsAnimatingCoins() const {
  return animCoinNumber || mainState.flyingCoins >= 1 || setFlyingCoins > 0;
}
