// Scripted lessons: one step at a time while the board is in TUTORIAL.
#include "board/GameControl.h"
#include "board/LevelScreen.h"
#include "data/PlayerPrefsManager.h"

void GameControl::Tutorial(float dt) {
  if (tutorialPressBooster || Screen().GuideWaitsForTap()) return;
  if (tutorialPause > 0) {
    tutorialPause -= dt;
    return;
  }
  tutorialPause = 0.25f;
  if (!Screen().TeachStep()) EndTutorial();
}

void GameControl::EndTutorial() {
  hasTutorial = false;
  tutorialStep = -1;
  checkForMatches = true;
  if (tutorial >= 8 && tutorial <= 12) {
    // A new shape was made in the middle of play, which simply goes on. If it cleared the board before its
    // card could come, the next one is explained.
    static constexpr bool (*learn[])() = {
        PlayerPrefsManager::SetFirstCombinationZ, PlayerPrefsManager::SetFirstCombinationT,
        PlayerPrefsManager::SetFirstCombinationI, PlayerPrefsManager::SetFirstCombinationO,
        PlayerPrefsManager::SetFirstCombination5};
    if (newShape.empty() || !bricks.empty()) learn[tutorial - 8]();
    tutorial = 0;
    gameState = GameState::TOUCH;
    return;
  }
  lockedColumn = -1;
  column = row = -1;
  if (yOffset < 1 || isLevelBonus) {
    ShowHideCells(false);
    gameState = GameState::TOUCH;
    StartRoutine(LocateCR(0));
  } else {
    gameState = GameState::SCROLL_PREVIEW;
  }
  OnTutorialFinished();
}

void GameControl::BoosterButtonPressed(BoosterType booster) {
  if (booster != WaitingForBoosterType) return;
  tutorialPressBooster = false;
  WaitingForBoosterType = BoosterType::NONE;
  Screen().CloseGuide();
}
