// How far the player has come. `DataManager` loads and saves it. A level's index counts from 0, its number
// from 1. Main thread only.
#pragma once

struct ProgressState {
  int worldLevelId = 0;  // the furthest level reached; changed by `Reach` alone, with its number
  int worldLevelNum = 1;
  int score = 0, stars = 0, cups = 0;
  int wildBrickTutorialLevel = 10;

  void Reach(int levelId) { worldLevelNum = (worldLevelId = levelId) + 1; }
};

extern ProgressState progressState;
