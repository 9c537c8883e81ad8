#include "level/TabScoreBarChest.h"

#include "data/DataManager.h"
#include "data/PlayerPrefsManager.h"
#include "data/state/LivesState.h"
#include "data/state/LooksState.h"
#include "data/state/MapState.h"
#include "data/state/ProgressState.h"
#include "economy/IRewardController.h"
#include "engine/Widgets.h"
#include "framework/GeneralFunctions.h"
#include "fx/FxLanguage.h"
#include "fx/Sounds.h"
#include "fx/WindowFx.h"
#include "level/TabGameLevelInfoVictory.h"
#include "shell/MainManager.h"
#include "social/IFacebookManager.h"

static const Register<TabScoreBarChest> type;

namespace {

constexpr int DefaultDivisor = 25000;
constexpr int PointsAStep = 50;
constexpr float TickTime = 0.025f;

// The first three chests unlock the blasters; the later ones take turns.
ScorePrizeDataWrapper NextPrize() {
  const ScorePrizeDataWrapper unlocking[] = {
      {.Row = 3, .Coins = 30}, {.Star = 3, .Coins = 10}, {.Col = 2, .Coins = 5}};
  const ScorePrizeDataWrapper bundles[] = {
      {.Row = 1, .Coins = 15}, {.Star = 1, .Coins = 5}, {.Col = 1, .Coins = 10}};
  auto& prefs = PlayerPrefsManager::state;
  const int unlocks = MainManager::row() < 0    ? 1
                      : MainManager::star() < 0 ? 2
                      : MainManager::col() < 0  ? 3
                                                : 0;
  ScorePrizeDataWrapper prize;
  if (unlocks > 0) {
    prize = unlocking[unlocks - 1];
    mapState.plokieUnlockedBooster = unlocks;
  } else {
    prize = bundles[std::size_t(prefs.settingsScoreRewardBundle) % std::size(bundles)];
    PlayerPrefsManager::SetSettingsScoreRewardBundle();
  }
  // Lives for who misses some, else undos, once the player knows what they are.
  prize.Life = std::clamp(MainManager::livesDefault() - livesState.lives, 0, 2);
  if (prize.Life == 0 && (unlocks != 1 || prefs.settingsUndoTutorialShown)) prize.Undo = 2;
  return prize;
}

}  // namespace

void TabScoreBarChest::Bind(Fields& f) {
  using T = TabScoreBarChest;
  StackableWindow::Bind(f);
  f("headInOut", headInOut)("buttonInOut", buttonInOut)("tickInOut", tickInOut)("button", button);
  f("tableRt", tableRt)("scoreBarRt", scoreBarRt)("scoreRt", scoreRt)("faceIm", faceIm);
  f("chestClosedOb", chestClosedOb)("chestOpenOb", chestOpenOb)("touchScreenOb", touchScreenOb);
  f("topScoreTx", topScoreTx)("scoreTx", scoreTx)("lastScoreTx", lastScoreTx);
  f("TouchScreenToSkip", &T::TouchScreenToSkip)("Continue", &T::Continue);
}

// ---- The chest

void TabScoreBarChest::SetTopLastScores() {
  const int divisor =
      MainManager::scoreChestDivisor() > 0 ? MainManager::scoreChestDivisor() : DefaultDivisor;
  score = progressState.score;
  bottomScore = score / divisor * divisor;
  topScore = bottomScore + divisor;
}

void TabScoreBarChest::CreateScoreReward() {
  if (won || progressState.score < topScore || !_rewardController) return;
  won = std::make_shared<ScorePrizeDataWrapper>(NextPrize());
  _rewardController->GrantPrize(*won);
}

// ---- The bar

void TabScoreBarChest::Open(bool stayOnScreen) {
  if (IsOpen()) return;
  if (stayOnScreen) SetTopLastScores();
  Enter(0.25f);
  button->interactable = false;
  tickInOut->Reset();
  chestClosedOb->SetActive(true);
  chestOpenOb->SetActive(false);
  topScoreTx->SetText(GeneralFunctions::CultureNumberToString(topScore));
  lastScoreTx->SetText(GeneralFunctions::CultureNumberToString(bottomScore));
  ShowScore();
  ServiceLocator::Resolve<IFacebookManager>()->LoadFacebookUserImage(DataManager::Instance()->player, faceIm);
  StartRoutine(Rise(stayOnScreen));
}

void TabScoreBarChest::ShowScore() {
  scoreTx->SetText(GeneralFunctions::CultureNumberToString(score));
  const float filled = Clamp01(float(score - bottomScore) / float(topScore - bottomScore));
  scoreRt->size.y = scoreBarRt->size.y = tableRt->ActualSize().y * filled;
}

Routine TabScoreBarChest::Rise(bool stayOnScreen) {
  const int total = progressState.score;
  co_await Seconds(0.25f);
  touchScreenOb->SetActive(score < total);
  co_await Seconds(score < total ? 0.75f : 0.5f);
  for (float tick = TickTime; score < total;) {
    score += std::min(total - score, PointsAStep);
    if ((tick += Time::Delta()) > TickTime) {
      tick -= TickTime;
      if (Sounds::Instance) Sounds::Instance->Play_Score_Reward_Tic();
    }
    if (score >= topScore) {
      score = total;
      ShowChestWon();
    }
    ShowScore();
    co_await Seconds(0.01f);
  }
  touchScreenOb->SetActive(false);

  if (stayOnScreen) {
    headInOut->Open();
    buttonInOut->Open();
    button->interactable = true;
    co_return;
  }
  if (won) co_await Seconds(0.5f);
  panel->Go(0);
  co_await Seconds(won ? 0.5f : 0.4f);
  Leave();
  auto prize = std::exchange(won, nullptr);
  if (!prize) co_return GoOnWithTheWin();
  prize->OnClaimDone = {*this, &TabScoreBarChest::GoOnWithTheWin};
  _rewardController->ShowPrize(*prize);
}

void TabScoreBarChest::ShowChestWon() {
  tickInOut->Open();
  chestClosedOb->SetActive(false);
  chestOpenOb->SetActive(true);
  looksState.shakeCamera = 1;
  if (Sounds::Instance) Sounds::Instance->Play_Win(3);
}

void TabScoreBarChest::GoOnWithTheWin() {
  if (TabGameLevelInfoVictory::Instance) TabGameLevelInfoVictory::Instance->ShowTransitions();
}

// The next step is the last one.
void TabScoreBarChest::TouchScreenToSkip() {
  if (score < progressState.score) score = std::min(topScore, progressState.score) - 10;
}

// Only a look at the bar has a button; it leads back to the window that it came from.
void TabScoreBarChest::Continue() {
  if (!std::exchange(button->interactable, false) || !Leave()) return;
  ClickSound();
  buttonInOut->Close();
  headInOut->Close();
}
