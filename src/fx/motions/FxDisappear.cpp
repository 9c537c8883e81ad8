#include "fx/FxDisappear.h"

static const Register<FxDisappear> type;

void FxDisappear::Init(float newAngle, float newRotate, float newSpeed, float newDelay, float newMove) {
  angle = newAngle;
  rotate = newRotate;
  speed = newSpeed;
  delay = newDelay;
  move = newMove;
  float s = std::abs(Sin(angle));
  scale = s > 0 ? 1 / s : 1;  // starts at its present size
}

void FxDisappear::setup() {
  scaleOriginal = rt->scale;
  rt->scale = scaleOriginal * (scale * Sin(angle));
  _valid = true;
}

void FxDisappear::OnUpdate() {
  SanityCheck();
  float dt = Time::Delta();
  if (move > 0) rt->position.y += move * dt;
  if (delay > 0) {
    delay -= dt;
    if (delay > 0) return;
  }
  rt->angle += rotate * dt;
  angle = std::max(angle - speed * dt, 0.0f);
  rt->scale = scaleOriginal * (scale * Sin(angle));
  if (angle == 0) DestroyElement();
}
