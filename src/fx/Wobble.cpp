#include "fx/Wobble.h"

#include "fx/Effect.h"
#include "fx/Sounds.h"

namespace {

// Removes itself.
class FxWobble final : public Effect {
 public:
  void Restart() { lerp = 0; }

  void OnStart() override { rest = rt->angle; }
  void OnUpdate() override {
    lerp = std::min(lerp + Time::Delta() / Length, 1.0f);
    rt->angle = rest + Widest * (1 - lerp) * Sin(lerp * Swings * 360);
    if (lerp >= 1) RemoveSelf();
  }

 private:
  static constexpr float Length = 0.45f, Widest = 16, Swings = 3;  // seconds, degrees

  float lerp = 0, rest = 0;
};

}  // namespace

void Wobble(Ref<SceneObject> object) {
  if (Sounds::Instance) Sounds::Instance->Play_Next_No();
  if (object) object->GetOrAdd<FxWobble>()->Restart();
}
