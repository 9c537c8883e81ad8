// The answer of something that was touched or has changed: it zooms to a size, then wobbles until it rests.
// Removes itself, or switches itself off.
#pragma once

#include "fx/Effect.h"

class FxBoing final : public Effect {
 public:
  void Init(float sizeF, float radius, bool within, float speed, bool destroyMe);
  void End() { radius = 0, zooming = false; }
  bool hasFinishedZooming() const { return !zooming; }
  void OnUpdate() override;

 private:
  float angle = 0, radius = 0, sizeI = 1, sizeF = 1, speed = 3000;
  bool within = false, zooming = false, destroyMe = false;
};
