// Plays one explosion out of the pool at a key's press, and brings it back. Only a level has a pool.
#include "developer/DeveloperMode.h"
#include "engine/Particles.h"
#include "framework/ServiceLocator.h"
#include "fx/Pools.h"

namespace {

class TestPoolSystem final : public Component {
 public:
  void OnUpdate() override {
    if (DeveloperMode::KeyPressed(debugKey) && objectPool && animationPrifabs) StartRoutine(PlayEffect());
  }

  void Bind(Fields& f) override {
    f("brickType", brickType)("explosionType", explosionType)("debugKey", debugKey);
  }

 private:
  // Each press has a copy of its own: the next may come before this one is back.
  Routine PlayEffect() {
    const auto original = animationPrifabs->GetAnimation(brickType, explosionType);
    const auto effect = objectPool->PullObject(original);
    if (!effect) co_return;
    effect->SetParent(Owner(), false);
    effect->position = {};
    co_await Seconds(effect->GetInChildren<ParticleSystem>()->duration);
    objectPool->StoreObject(original, effect);
  }

  BrickType brickType = BrickType::Blue;
  ExplosionType explosionType = ExplosionType::Small;
  std::string debugKey;
  LazySLV<IObjectPool> objectPool;
  LazySLV<PlokAnimConfig> animationPrifabs;
};
const Register<TestPoolSystem> type;

}  // namespace
