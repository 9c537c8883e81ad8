#include "level/TabLevelInfoPlay.h"

#include "data/GameState.h"
#include "data/Level.h"
#include "data/PlokConfigurations.h"
#include "economy/Spending.h"
#include "engine/Widgets.h"
#include "framework/GeneralFunctions.h"
#include "fx/FxLanguage.h"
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
  ShowLevelTitle();
  targetInfoTx->SetTagTextAndValue("TARGET_INFO", game.currentLevel->pot);
  const int stars = game.isLevelExtra ? 0 : game.currentLevel->status.stars;
  for (int i = 0; i < int(star.size()); i++) star[std::size_t(i)]->SetActive(i < stars);
  ShowLives();
  Enter(delay);
}

void TabLevelInfoPlay::OnUpdate() {
  if (IsOpen()) ShowLives();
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
  if (sound && !IsOpen()) return;  // the stores start the level without the window
  if (sound) ClickSound();
  if (!HasEnoughLives() && !BuySingleLife()) return;
  queue->ClearQueue();
  Close(true);
  GoTo("Game");
}

void TabLevelInfoPlay::Close(bool onlyClose) {
  if (!Leave({.mapButtons = !onlyClose})) return;
  if (!onlyClose && mainState.scene == "Game") GoTo("Map");
}

void TabLevelInfoPlay::CloseX() {
  ClickCloseSound();
  Close(false);
}
