// Ready-made copies of the animations that blasts and boosters show many times a second: the pool, the table
// of templates, and the components that fill the pool and bring copies back.
#pragma once

#include <unordered_map>

#include "engine/Component.h"
#include "engine/Resources.h"

class ParticleSystem;

enum class BrickType { Blue, Purple, Green, Yellow, Orange, Red, WildBrick };
enum class ExplosionType { Super, Big, Medium, Small, None };
enum class BoosterAnimationType {
  None = 0,
  RowBlaster = 2,
  ColBlaster,
  StartBlaster,
  WildBrick,
  BombRowBlaster,
  BombColBlaster,
  BombStartBlaster,
};

class IObjectPool {
 public:
  virtual ~IObjectPool() = default;
  virtual void SetPoolInScene(Ref<SceneObject> poolInScene) = 0;
  virtual void CreateObject(int numberOfInstances, Ref<SceneObject> objectToCreate) = 0;
  // An active copy, for the caller to place and start; none for a template that was never created.
  virtual Ref<SceneObject> PullObject(Ref<SceneObject> wantedObj) = 0;
  virtual void StoreObject(Ref<SceneObject> id, Ref<SceneObject> returningObject) = 0;
};

class PoolingSystem final : public IObjectPool {
 public:
  // The copies live below it and go with it; so do the lists.
  void SetPoolInScene(Ref<SceneObject> poolInScene) override;
  void CreateObject(int numberOfInstances, Ref<SceneObject> objectToCreate) override;
  Ref<SceneObject> PullObject(Ref<SceneObject> wantedObj) override;
  void StoreObject(Ref<SceneObject> id, Ref<SceneObject> returningObject) override;
  std::size_t Count(Ref<SceneObject> id) const;

 private:
  void TopUpList(std::vector<Ref<SceneObject>>& list, int number, const Ref<SceneObject>& original);
  std::unordered_map<Ref<SceneObject>, std::vector<Ref<SceneObject>>> ObjectPool;
  Ref<SceneObject> mainPoolInScene;
};

// One template for each colour.
struct BrickAnimationGroup {
  Ref<SceneObject> _blue, _purple, _green, _yellow, _orange, _red, _wildBrick;
  Ref<SceneObject> GetAnimType(BrickType type) const;
  void Bind(Fields& f);
};

class PlokAnimConfig final : public DataAsset {
 public:
  Ref<SceneObject> GetAnimation(BrickType type, ExplosionType explosionType) const;
  Ref<SceneObject> GetBoosterAnim(BoosterAnimationType type, ExplosionType explosionType) const;
  void Bind(Fields& f) override;

 private:
  Ref<SceneObject> _animColBlaster, _animRowBlaster, _animStarBlaster, _animBombColBlaster,
      _animBombRowBlaster, _animBombStarBlaster;
  BrickAnimationGroup _superExplosion, _bigExplosion, _mediumExplosion, _smallExplosion;
};

// Fills the pool when the game scene starts, so that blasting makes no objects.
class PooingSystemSceneManager final : public Component {
 public:
  void OnCreate() override;
  void Bind(Fields& f) override;

 private:
  int numberOfObjects = 6;  // of each template
};

// On booster animations: goes back into the pool when its particles have ended.
class PooledParticle final : public Component {
 public:
  void Init(ExplosionType explosionType, BoosterAnimationType animationType);

 private:
  void Return();
  Ref<ParticleSystem> _particleSystem;
  BoosterAnimationType _animationType = BoosterAnimationType::None;
  ExplosionType _explosionType = ExplosionType::None;
};
