#include "level/TabGameLevelInfoVictory.h"

#include "board/GameControl.h"
#include "data/GameState.h"
#include "data/Level.h"
#include "engine/Tween.h"
#include "framework/GeneralFunctions.h"
#include "fx/AtlasGUI2.h"
#include "fx/FxLanguage.h"
#include "fx/GeneralFx.h"
#include "fx/Sounds.h"
#include "level/GameGuiCoinsButton.h"
#include "level/TabLevelInfoPlay.h"
#include "messages/Level.h"
#include "messages/PiggyBank.h"

static const Register<TabGameLevelInfoVictory> type;

void TabGameLevelInfoVictory::Bind(Fields& f) {
  using T = TabGameLevelInfoVictory;
  LevelWindow::Bind(f);
  f("scoreTx", scoreTx)("star", star)("buttonPlayAgainOb", buttonPlayAgainOb);
  f("Continue", &T::Continue)("PlayAgain", &T::PlayAgain);
}

void TabGameLevelInfoVictory::SetPrevious() {
  auto& game = mainState;
  previousStars = game.isLevelExtra ? 0 : game.currentLevel->status.stars;
}

void TabGameLevelInfoVictory::Open(float delay) {
  auto& game = mainState;
  const GameControl& board = *GameControl::Instance;
  ShowLevelTitle();
  scoreTx->SetText(GeneralFunctions::CultureNumberToString(board.score));
  currentStars = game.isLevelExtra ? game.addStarsToLevel : game.currentLevel->status.stars;
  // Only who won nothing new is asked to try again.
  buttonPlayAgainOb->SetActive(!game.isLevelExtra && !game.advanceLevel && game.addStarsToLevel < 1);
  Enter(delay);
  if (GameGuiCoinsButton::Instance) GameGuiCoinsButton::Instance->PopOut(0);
  Tell<LevelFinishedMessage>();
  Tell<PiggyBankUpdateMessage>(PiggyBankSource::LEVEL, board.BoostersUsed(), 0);
  StartRoutine(ShowStars(delay));
}

Routine TabGameLevelInfoVictory::ShowStars(float delay) {
  for (int i = 0; i < int(star.size()); i++) star[std::size_t(i)]->SetActive(i < previousStars);
  co_await Seconds(delay + 0.3f);
  for (int i = previousStars; IsOpen() && i < std::min(currentStars, int(star.size())); i++) {
    auto shown = star[std::size_t(i)];
    const Vec2 place = shown->position;
    shown->position = place + Vec2(3 * float(i - 1), 3);
    shown->scale = {3, 3};
    shown->SetActive(true);
    Tween(shown).Move(place, 0.3f, Ease::IN_QUAD).With().Scale({1, 1}, 0.3f, Ease::IN_QUAD);
    co_await Seconds(0.3f);
    if (!IsOpen()) co_return;
    if (Sounds::Instance) Sounds::Instance->Play_Game_Win_Star(i + 1);
    GeneralFx::RazireStars(shown, shown->WorldPosition(), {}, AtlasGUI2::state.sprStarWhite, 9, 0.4f, 0.4f, 2,
                           0.5f, true);
    co_await Seconds(0.15f);
  }
}

bool TabGameLevelInfoVictory::Close() {
  if (!Leave()) return false;
  return true;
}

void TabGameLevelInfoVictory::Continue() {
  ClickSound();
  if (Close()) ShowTransitions();
}

void TabGameLevelInfoVictory::PlayAgain() {
  ClickSound();
  if (!Close()) return;
  playAgain = true;
  ShowTransitions();
}

void TabGameLevelInfoVictory::ShowTransitions() {
  if (std::exchange(playAgain, false))
    TabLevelInfoPlay::Instance->Open(0.3f, false);
  else
    GoTo("Map");
}

void TabGameLevelInfoVictory::CloseX() {
  ClickCloseSound();
  if (Close()) ShowTransitions();
}
