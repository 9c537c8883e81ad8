#include "board/LevelScore.h"

#include <algorithm>

#include "data/state/LooksState.h"

StarBounds StarBounds::Of(const Level& level) {
  const int bricks = level.bricksForMinimumScore;
  auto share = [bricks](float part) { return int(part * float(bricks)); };
  StarBounds bounds;
  if (level.num <= 5)
    bounds.scoreForStar = {share(0.6f), share(0.75f), share(0.9f)};
  else if (level.num % LevelsPerSection == 0)
    bounds.scoreForStar = {share(0.75f), share(0.875f), bricks};
  else
    bounds.scoreForStar = {bricks - 8, bricks + 8, bricks + 18};
  bounds.scoreForFullBar = int(1.1f * float(bounds.scoreForStar[2])) * looksState.brickDefaultScore;
  for (int& bound : bounds.scoreForStar) bound *= looksState.brickDefaultScore;
  return bounds;
}

int StarBounds::StarsFor(int score) const {
  return int(std::ranges::count_if(scoreForStar, [score](int bound) { return score >= bound; }));
}

// The moves left over are worth 1, 2, 3, … bricks.
void GameScoreComputation::Compute(const StarBounds& bounds, const LevelStatus& before, int score,
                                   int movesLeft) {
  FinalScore = score + looksState.brickDefaultScore * (movesLeft * (movesLeft + 1) / 2);
  ScoreDif = FinalScore - before.score;
  status = {before.score, std::max(before.stars, bounds.StarsFor(FinalScore))};
  Stars = CountNewStars = status.stars - before.stars;
}
