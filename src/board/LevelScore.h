// What points are worth on a level: the bounds of its stars, and the result of a win. Plain numbers; the
// board adds the points up, and the panel GameScore shows them.
#pragma once

#include <array>

#include "data/Level.h"

struct StarBounds {
  std::array<int, 3> scoreForStar{};
  int scoreForFullBar = 0;

  static StarBounds Of(const Level& level);
  int StarsFor(int score) const;
  bool operator==(const StarBounds&) const = default;
};

// The result of a won level: the moves left over turned into points, and the stars newly earned.
struct GameScoreComputation {
  int Stars = 0, CountNewStars = 0;
  int FinalScore = 0, ScoreDif = 0;
  LevelStatus status;  // the level's record with the new stars

  void Compute(const StarBounds& bounds, const LevelStatus& before, int score, int movesLeft);
};
