// The score panel of the game screen: a number that counts up to the board's score, and a bar with the
// level's three stars. It only shows; what is drawn follows through the linked objects, where there are any.
#pragma once

#include "board/LevelScore.h"
#include "engine/Component.h"
#include "engine/Scene.h"
#include "fx/FxLanguage.h"
#include "fx/WindowFx.h"

class GameScore final : public Component {
 public:
  static inline Once<GameScore> Instance;

  void Init();    // once a level, when the board has set it up
  int score = 0;  // as shown

  void OnCreate() override;
  void OnUpdate() override;
  void Bind(Fields& f) override;

 private:
  void Show();
  void SetStars();
  void StarReached(int star);
  float Share(int points) const;  // 0 to 1, of the bar

  Ref<FxLanguage> scoreTx;
  Ref<SceneObject> scoreRt, fillRt;  // the bar and its fill
  Ref<SceneObject> lines[3];         // the marks of the stars on the bar
  Ref<FxPopInOut> starPops[3];
  StarBounds bounds;
  int stars = 0;  // won on this level before this attempt
  float fillRtWidth = 0;
  bool open[3] = {};
};
