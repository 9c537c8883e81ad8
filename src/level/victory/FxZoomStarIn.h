// A won star comes down into its place in the victory window, from `p` away, and shakes the screen. Removes
// itself.
#pragma once

#include "fx/Effect.h"

class FxZoomStarIn final : public Effect {
 public:
  void Init(Vec2 p, float delay = 0);

  void OnUpdate() override;
  void Bind(Fields& f) override;

 private:
  float scaleI = 6, scaleF = 1, delay = 0, lerp = 0;
  Color color;
  Vec2 pI, pF;
  Ref<SceneObject> iconRt, backRt;  // where the two halos go
  SpriteRef sprHaloBack, sprHaloFront;
};
