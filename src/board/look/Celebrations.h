// What the board cheers with: the banner of a long cascade, and the mascot that jumps after a win.
#pragma once

#include "fx/Effect.h"

// The banner that celebrates a long cascade. Starts by itself; destroys its element.
class FxZorbex final : public Effect {
 public:
  void OnStart() override;
  void OnUpdate() override;
  void Bind(Fields& f) override;

 private:
  void Open();
  void Fade(float alpha);

  float scaleI = 6, scaleF = 1.2f, delay = 0, lerp = 0;
  Color color;
  bool close = false;
  Ref<Image> banner;
};

// The mascot jumps from side to side while the win is celebrated. Once `stop` is set, a jump under way is its
// last; then its element goes.
class FxPlokieJump final : public Effect {
 public:
  void OnCreate() override;
  void Init();
  void OnUpdate() override;
  void Bind(Fields& f) override;

  bool jump = false, stop = false;
  float hMin = 5, speed = 250;

 private:
  void NextJump(float spread, Vec2 radii);
  Vec2 pos;
  float angle = 0, radius = 0, h = 0, height = 0, posx = 0, dir = 1, speedA = 0, delay = 0;
};
