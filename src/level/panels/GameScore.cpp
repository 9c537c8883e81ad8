#include "level/panels/GameScore.h"

#include "board/GameControl.h"
#include "data/state/LevelState.h"
#include "fx/GeneralFx.h"
#include "fx/PlokBricksConfigurator.h"
#include "fx/Sounds.h"

static const Register<GameScore> type;

void GameScore::OnCreate() { Instance.Claim(*this); }

void GameScore::Init() {
  const auto& board = *GameControl::Instance;
  bounds = board.starBounds;
  stars = board.isLevelExtra ? 0 : levelState.currentLevel->status.stars;
  score = 0;
  if (scoreRt) fillRtWidth = scoreRt->ActualSize().x;
  for (int i = 0; i < 3; i++) {
    if (lines[i]) lines[i]->position = {fillRtWidth * Share(bounds.scoreForStar[std::size_t(i)]), 0};
    open[i] = stars > i;
    if (open[i] && starPops[i]) starPops[i]->Open(0.8f + 0.1f * float(i));
  }
  Show();
}

void GameScore::Show() {
  if (scoreTx) scoreTx->SetText(score);
  if (fillRt) fillRt->size.x = fillRtWidth * Share(score);
}

void GameScore::OnUpdate() {
  if (!GameControl::Instance) return;
  int behind = GameControl::Instance->score - score;
  if (behind == 0) return;
  score += behind > 0 ? behind / 5 + 1 : behind;  // what an undo takes back is gone at once
  SetStars();
  Show();
}

void GameScore::SetStars() {
  if (bounds.scoreForStar[0] < 1) return;
  for (int i = 0; i < 3; i++) {
    bool reached = bounds.StarsFor(score) > i;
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

float GameScore::Share(int points) const {
  return bounds.scoreForFullBar > 0 ? Clamp01(float(points) / float(bounds.scoreForFullBar)) : 0;
}

void GameScore::Bind(Fields& f) {
  f("scoreTx", scoreTx)("scoreRt", scoreRt)("fillRt", fillRt);
  f("line1", lines[0])("line2", lines[1])("line3", lines[2]);
  f("star1", starPops[0])("star2", starPops[1])("star3", starPops[2]);
}
