// The short pop with which an element leaves: it shrinks away, from above 90 degrees with a swelling first,
// and is destroyed.
#pragma once

#include "fx/Effect.h"

class FxDisappear final : public SafeFx {
 public:
  void Init(float angle = 65, float rotate = 0, float speed = 400, float delay = 0, float move = 0.2f);
  void OnUpdate() override;

 private:
  void setup() override;

  Vec2 scaleOriginal{1, 1};
  float scale = 1, angle = 65, rotate = 0, speed = 400, delay = 0, move = 0.2f;
};
