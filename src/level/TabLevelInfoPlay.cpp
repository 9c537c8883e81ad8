#include "level/TabLevelInfoPlay.h"

#include "data/GameState.h"
#include "data/Level.h"
#include "data/PlokConfigurations.h"
#include "economy/Spending.h"
#include "engine/Widgets.h"
#include "framework/GeneralFunctions.h"
#include "fx/FxLanguage.h"
#include "map/MapGUI.h"
#include "shell/IQueueManager.h"
#include "shell/MainManager.h"

static const Register<TabLevelInfoPlay> type;

namespace {
// The price of one life, where single lives are sold.
std::optional<SoftCurrencyItem> LifeForSale() {
  auto& all = MainManager::configurations();
  return all.FeatureFlags()->useSellSingleLife ? all.SoftCurrencies()->GetItem("life") : std::nullopt;
}
}  // namespace

void TabLevelInfoPlay::Bind(Fields& f) {
  using T = TabLevelInfoPlay;
  LevelWindow::Bind(f);
  f("targetInfoTx", targetInfoTx)("livesTx", livesTx)("costTx", costTx)("star", star)("buttonPlay",
                                                                                      buttonPlay);
  f("cost", cost)("Play", &T::Play);
}

void TabLevelInfoPlay::Open(float delay, bool) {
  auto& game = mainState;
  game.rowOn = game.starOn = game.colOn = game.videoRewardStartLevel = false;
  if (game.scene == "Map" && MapGUI::Instance) MapGUI::Instance->Close(delay);
  ShowLevelTitle();
  targetInfoTx->SetTagTextAndValue("TARGET_INFO", game.currentLevel->pot);
  const int stars = game.isLevelExtra ? 0 : game.currentLevel->status.stars;
  for (int i = 0; i < int(star.size()); i++) star[std::size_t(i)]->SetActive(i < stars);
  ShowLives();
  SlideIn(delay);
}

void TabLevelInfoPlay::OnUpdate() {
  if (open) ShowLives();
}

bool TabLevelInfoPlay::HasEnoughLives() const {
  return mainState.lives > 0 || mainState.livesInfiniteRemainingTime > 0;
}

// Without lives the button sells one; a player without coins sees when the next one comes.
void TabLevelInfoPlay::ShowLives() {
  const bool enough = HasEnoughLives();
  livesTx->Owner()->SetActive(!enough);
  auto life = enough ? std::nullopt : LifeForSale();
  cost->SetActive(life.has_value());
  if (life) costTx->SetText(life->cost);
  buttonPlay->interactable = enough || (life && MainManager::coins() >= life->cost);
  if (!enough)
    livesTx->SetTagTextAndValue(
        "NEXT_LIFE", GeneralFunctions::TimeStampToString(mainState.livesNextLifeRemainingTime));
}

bool TabLevelInfoPlay::BuySingleLife() {
  auto life = LifeForSale();
  if (!life || MainManager::coins() < life->cost) return false;
  MainManager::SetCoinsSpent(life->cost, BuyType::SINGLE_LIFE, life->amount, TabPath::PLAY_LIVES,
                             mainState.PlayingInTornament);
  MainManager::IncrementLives(life->amount);
  return true;
}

void TabLevelInfoPlay::Play(bool sound) {
  if (!open) return;
  if (sound) ClickSound();
  if (!HasEnoughLives() && !BuySingleLife()) return;
  queue->ClearQueue();
  Close(true);
  if (MapGUI::Instance) MapGUI::Instance->Close(0);
  GoTo("Game");
}

void TabLevelInfoPlay::Close(bool onlyClose) {
  if (!std::exchange(open, false)) return;
  SlideOut();
  queue->OnContinueQueue();
  if (!onlyClose && mainState.scene == "Game") GoTo("Map");
}

void TabLevelInfoPlay::CloseX() {
  ClickCloseSound();
  if (mainState.scene != "Game" && MapGUI::Instance) MapGUI::Instance->Open(0);
  Close(false);
}
