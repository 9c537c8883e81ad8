// The answer to a tap on something closed: the element shakes its head for a moment and stands as before.
//   FxWobble::Refuse(padlock);
#pragma once

#include "fx/Effect.h"

class FxWobble final : public Effect {
 public:
  static void Start(Ref<SceneObject> element, float degrees = 14);  // anew, where it wobbles already
  static void Refuse(Ref<SceneObject> element);                     // the same, with a dull sound
  void OnUpdate() override;

 private:
  float degrees = 0, time = 0;
  float restAngle = 0;
};
