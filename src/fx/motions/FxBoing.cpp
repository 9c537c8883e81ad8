#include "fx/FxBoing.h"

static const Register<FxBoing> type;

void FxBoing::Init(float newSizeF, float newRadius, bool newWithin, float newSpeed, bool newDestroyMe) {
  sizeI = rt->scale.x;
  sizeF = newSizeF;
  radius = newRadius;
  within = newWithin;
  speed = newSpeed;
  destroyMe = newDestroyMe;
  zooming = sizeF != sizeI;
  SetEnabled(true);
}

void FxBoing::OnUpdate() {
  float dt = Time::Delta();
  if (zooming) {
    sizeI = MoveTowards(sizeI, sizeF, 2 * dt);
    if (std::abs(sizeI - sizeF) <= 0.001f) {
      sizeI = sizeF;
      zooming = false;
    }
    return SetScale(sizeI);
  }
  if (radius > 0) {
    angle += speed * dt;
    radius = std::max(0.0f, radius - dt / 5);
    return SetScale(sizeF * (within ? (1 - radius) + radius * Cos(angle) : 1 + radius * Sin(angle)));
  }
  SetScale(sizeF);
  if (destroyMe)
    RemoveSelf();
  else
    SetEnabled(false);
}
