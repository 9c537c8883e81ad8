#include "level/GameGuiCoinsButton.h"

#include "analytics/DeltaDNAManager.h"
#include "analytics/EngineAnalytics.h"
#include "board/GameControl.h"
#include "data/Spending.h"
#include "data/state/ProgressState.h"
#include "fx/Sounds.h"
#include "fx/WindowFx.h"
#include "shell/PopupManager.h"
#include "store/CoinStoreOpening.h"
#include "store/IStoreCatalogue.h"
#include "store/IStoreWindow.h"

static const Register<GameGuiCoinsButton> type;

static constexpr int FirstLevelWithStore = 6;

void GameGuiCoinsButton::Bind(Fields& f) {
  CoinBalance::Bind(f);
  f("popInOut", popInOut)("plusObj", plusObj);
  f("Open", &GameGuiCoinsButton::Open);
}

void GameGuiCoinsButton::OnEnable() {
  CoinBalance::OnEnable();
  GameControl::OnTutorialFinished.Add(*this, &GameGuiCoinsButton::SetPlusObject);
}

void GameGuiCoinsButton::OnDisable() {
  CoinBalance::OnDisable();
  GameControl::OnTutorialFinished.Remove(*this, &GameGuiCoinsButton::SetPlusObject);
}

void GameGuiCoinsButton::Init() {
  if (GameControl::Instance && GameControl::Instance->isLevelBonus)
    PopOut(0);
  else
    PopIn(0);
}

void GameGuiCoinsButton::PopIn(float delay) {
  if (popInOut) popInOut->Open(delay);
  Refresh();
  SetPlusObject();
}

void GameGuiCoinsButton::PopOut(float delay) {
  if (popInOut) popInOut->Close(delay);
}

bool GameGuiCoinsButton::TakesTaps() const {
  return progressState.worldLevelNum >= FirstLevelWithStore &&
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
  if (auto popups = PopupManager::Instance())
    popups->Open(PopupName::CoinStore, CoinStoreOpening{.tabPath = TabPath::NONE});
}
