// The score panel of the game screen: the level's star thresholds, and the shown score that counts up to the
// board's. The points themselves are GameControl::score. What is drawn follows through the linked objects,
// where there are any.
#pragma once

#include "data/Level.h"
#include "engine/Component.h"
#include "engine/Scene.h"
#include "fx/FxLanguage.h"
#include "fx/WindowFx.h"

class GameScore final : public Component {
 public:
  static inline Once<GameScore> Instance;

  void Init();  // once a level, after the board's score was set to 0
  void SetScore(int inc,
                bool apply);  // apply: the shown score jumps to the board's. Nothing on a bonus level
  void SetStars();

  int levelScoreBricks = 0;
  int scoreForStar1 = 0, scoreForStar2 = 0, scoreForStar3 = 0;
  int scoreForFullBar = 0;
  int stars = 0;         // won on this level before this attempt
  int score = 0;         // as shown
  float Filled() const;  // 0 to 1, of the bar

  void OnCreate() override;
  void OnUpdate() override;
  void Bind(Fields& f) override;

 private:
  void Show();
  void StarReached(int star);

  Ref<FxLanguage> scoreTx;
  Ref<SceneObject> scoreRt, fillRt;  // the bar and its fill
  Ref<SceneObject> lines[3];         // the marks of the stars on the bar
  Ref<FxPopInOut> starPops[3];
  float fillRtWidth = 0;
  bool open[3] = {};
};

// The result of a won level: the moves left over turned into points, and the stars newly earned.
struct GameScoreComputation {
  int Stars = 0, CountNewStars = 0;
  int FinalScore = 0, ScoreDif = 0;
  LevelStatus status;  // the level's record with the new stars

  void Compute(bool isLevelExtra, int score);
};
