#include "board/GameScore.h"

#include "board/GameControl.h"
#include "board/GamePotline.h"
#include "data/GameState.h"
#include "fx/GeneralFx.h"
#include "fx/PlokBricksConfigurator.h"
#include "fx/Sounds.h"

static const Register<GameScore> type;

void GameScore::OnCreate() { Instance.Claim(*this); }

void GameScore::Init() {
  const auto& game = mainState;
  const Level& level = *game.currentLevel;
  int m = levelScoreBricks = level.bricksForMinimumScore;
  auto share = [m](float part) { return int(part * float(m)); };
  if (level.num <= 5) {
    scoreForStar1 = share(0.6f), scoreForStar2 = share(0.75f), scoreForStar3 = share(0.9f);
  } else if (level.num % 15 == 0) {
    scoreForStar1 = share(0.75f), scoreForStar2 = share(0.875f), scoreForStar3 = m;
  } else {
    scoreForStar1 = m - 8, scoreForStar2 = m + 8, scoreForStar3 = m + 18;
  }
  scoreForFullBar = int(1.1f * float(scoreForStar3));
  for (int* value : {&scoreForStar1, &scoreForStar2, &scoreForStar3, &scoreForFullBar})
    *value *= game.brickDefaultScore;
  stars = game.isLevelExtra ? 0 : level.status.stars;
  score = 0;
  if (scoreRt) fillRtWidth = scoreRt->ActualSize().x;
  const int thresholds[] = {scoreForStar1, scoreForStar2, scoreForStar3};
  for (int i = 0; i < 3; i++) {
    if (lines[i] && scoreForFullBar > 0)
      lines[i]->position = {fillRtWidth * float(thresholds[i]) / float(scoreForFullBar), 0};
    open[i] = stars > i;
    if (open[i] && starPops[i]) starPops[i]->Open(0.8f + 0.1f * float(i));
  }
  SetScore(0, false);
}

void GameScore::SetScore(int inc, bool apply) {
  auto& board = *GameControl::Instance;
  if (board.isLevelBonus) return;
  board.score += inc;
  if (apply) score = board.score;
  SetStars();
  Show();
}

void GameScore::Show() {
  if (scoreTx) scoreTx->SetText(score);
  if (fillRt) fillRt->size.x = fillRtWidth * Filled();
}

void GameScore::OnUpdate() {
  if (!GameControl::Instance) return;
  int behind = GameControl::Instance->score - score;
  if (behind <= 0) return;
  score += behind / 5 + 1;
  SetScore(0, false);
}

void GameScore::SetStars() {
  if (scoreForStar1 < 1) return;
  const int thresholds[] = {scoreForStar1, scoreForStar2, scoreForStar3};
  for (int i = 0; i < 3; i++) {
    bool reached = score >= thresholds[i];
    if (reached && !std::exchange(open[i], true)) {
      StarReached(i);
    } else if (!reached && open[i] && stars <= i) {
      open[i] = false;  // an undo took the points back
      if (starPops[i]) starPops[i]->Reset();
    }
  }
}

void GameScore::StarReached(int star) {
  if (!starPops[star]) return;
  starPops[star]->Open();
  LazySLV<PlokBricksConfigurator> sprites;
  if (sprites)
    GeneralFx::Wave(lines[star], starPops[star]->Owner()->WorldPosition(), {}, sprites->sprHaloDense, 0.4f,
                    1.5f, 1, 0.25f);
  if (Sounds::Instance) Sounds::Instance->Play_Game_Win_Star(0);
}

float GameScore::Filled() const {
  return scoreForFullBar > 0 ? Clamp01(float(score) / float(scoreForFullBar)) : 0;
}

void GameScore::Bind(Fields& f) {
  f("scoreTx", scoreTx)("scoreRt", scoreRt)("fillRt", fillRt);
  f("line1", lines[0])("line2", lines[1])("line3", lines[2]);
  f("star1", starPops[0])("star2", starPops[1])("star3", starPops[2]);
}

// The moves left over are worth 1, 2, 3, … bricks.
void GameScoreComputation::Compute(bool isLevelExtra, int score) {
  const auto& game = mainState;
  const GameScore& panel = *GameScore::Instance;
  int pot = GamePotline::Instance->pot;
  FinalScore = score + game.brickDefaultScore * (pot * (pot + 1) / 2);
  status = isLevelExtra ? LevelStatus() : game.currentLevel->status;
  ScoreDif = FinalScore - status.score;
  Stars = 0;
  const int thresholds[] = {panel.scoreForStar1, panel.scoreForStar2, panel.scoreForStar3};
  for (int i = 0; i < 3; i++)
    if (FinalScore >= thresholds[i] && status.stars <= i) status.stars = i + 1, Stars++;
  CountNewStars = Stars;
}
