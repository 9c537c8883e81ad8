#include "fx/FxBounce.h"

static const Register<FxBounce> registered;

void FxBounce::Bind(Fields& f) {
  f("type", type)("height", height)("speed", speed)("nextBouncePercent", nextBouncePercent);
  f("continuous", continuous)("delayTime", delayTime)("destroyMe", destroyMe);
}

void FxBounce::OnCreate() {
  Effect::OnCreate();
  position = rt->position;
  scaleI = rt->scale.x;
  delay = continuous ? delayTime + Chance().Range(0.0f, 2.0f) : 0;
  SetEnabled(continuous);
}

void FxBounce::Hop() {
  h = height;
  angle = 0;
  bouncing = true;
}

void FxBounce::Init() {
  SetEnabled(true);
  Hop();
}

void FxBounce::Init(BounceType newType, float newHeight, float newSpeed, float newPercent, bool again,
                    bool remove, float newDelay) {
  type = newType;
  height = newHeight;
  speed = newSpeed;
  nextBouncePercent = newPercent;
  continuous = again;
  destroyMe = remove;
  position = rt->position;
  delay = continuous ? delayTime + Chance().Range(0.0f, 2.0f) : newDelay;
  SetEnabled(true);
  Hop();
  bouncing = delay == 0;
}

void FxBounce::Reset() {
  bouncing = false;
  delay = 0;
  if (rt) {
    rt->position = position;
    SetScale(scaleI);
  }
  SetEnabled(false);
}

void FxBounce::OnUpdate() {
  if (!bouncing) {
    if (Waits(delay) && delay <= 0) {
      Hop();
      position = rt->position;
    }
    return;
  }
  bouncing = HopsOn(angle, h, speed, nextBouncePercent);
  rt->position = position;
  SetScale(scaleI);
  if (bouncing) {
    float hs = h * Sin(angle);
    switch (type) {
      case BounceType::NORMAL:
        rt->position.y += hs;
        rt->scale += {-0.25f * hs, 0.25f * hs};
        break;
      case BounceType::TAB: rt->position.y -= hs; [[fallthrough]];
      case BounceType::FLAT: rt->scale += {0.2f * hs, -0.2f * hs}; break;
    }
  } else if (continuous) {
    delay = delayTime + Chance().Range(0.0f, 2.0f);
  } else if (destroyMe) {
    RemoveSelf();
  } else {
    SetEnabled(false);
  }
}
