#include "fx/FxWobble.h"

#include "fx/Sounds.h"

static const Register<FxWobble> type;

static constexpr float Duration = 0.4f, Swings = 2.5f;

void FxWobble::Start(Ref<SceneObject> element, float degrees) {
  if (!element) return;
  auto wobble = element->Get<FxWobble>();
  if (!wobble) {
    wobble = element->Add<FxWobble>();
    wobble->restAngle = element->angle;
  }
  wobble->degrees = degrees;
  wobble->time = 0;
}

void FxWobble::Refuse(Ref<SceneObject> element) {
  if (Sounds::Instance) Sounds::Instance->Play_Next_No();
  Start(element);
}

void FxWobble::OnUpdate() {
  time += Time::Delta();
  const float lerp = std::min(1.0f, time / Duration);
  rt->angle = restAngle + degrees * (1 - lerp) * Sin(360 * Swings * lerp);
  if (lerp >= 1) RemoveSelf();
}
