#include "fx/Pools.h"

#include "engine/Particles.h"
#include "engine/Scene.h"
#include "framework/HybridDebug.h"
#include "framework/ServiceLocator.h"

static const RegisterData<PlokAnimConfig> configType;
static const Register<PooingSystemSceneManager> managerType;
static const Register<PooledParticle> particleType;

// ---- The pool

namespace {
constexpr std::size_t FewCopies = 4;
constexpr int TopUp = 10;
}  // namespace

void PoolingSystem::SetPoolInScene(Ref<SceneObject> poolInScene) {
  ObjectPool.clear();  // the copies of an earlier scene are gone
  mainPoolInScene = poolInScene;
}

void PoolingSystem::TopUpList(std::vector<Ref<SceneObject>>& list, int number,
                              const Ref<SceneObject>& original) {
  for (int i = 0; i < number; i++) {
    auto copy = Instantiate(original, mainPoolInScene);
    copy->SetActive(false);
    list.push_back(copy);
  }
}

void PoolingSystem::CreateObject(int numberOfInstances, Ref<SceneObject> objectToCreate) {
  if (!objectToCreate || ObjectPool.contains(objectToCreate)) return;
  TopUpList(ObjectPool[objectToCreate], numberOfInstances, objectToCreate);
}

Ref<SceneObject> PoolingSystem::PullObject(Ref<SceneObject> wantedObj) {
  auto found = ObjectPool.find(wantedObj);
  if (found == ObjectPool.end() || !mainPoolInScene) return {};
  auto& list = found->second;
  std::erase_if(list, [](auto& o) { return !o; });
  if (list.size() <= FewCopies) TopUpList(list, TopUp, wantedObj);
  auto object = list.back();
  list.pop_back();
  object->SetActive(true);
  return object;
}

void PoolingSystem::StoreObject(Ref<SceneObject> id, Ref<SceneObject> returningObject) {
  auto found = ObjectPool.find(id);
  if (found == ObjectPool.end() || !returningObject) return;
  returningObject->SetActive(false);
  returningObject->SetParent(mainPoolInScene, false);
  auto& list = found->second;
  if (std::find(list.begin(), list.end(), returningObject) == list.end()) list.push_back(returningObject);
}

std::size_t PoolingSystem::Count(Ref<SceneObject> id) const {
  auto found = ObjectPool.find(id);
  return found == ObjectPool.end() ? 0 : found->second.size();
}

// ---- The templates

void BrickAnimationGroup::Bind(Fields& f) {
  f("blue", _blue)("purple", _purple)("green", _green)("yellow", _yellow)("orange", _orange)("red", _red);
  f("wildBrick", _wildBrick);
}

void PlokAnimConfig::Bind(Fields& f) {
  f("colBlaster", _animColBlaster)("rowBlaster", _animRowBlaster)("starBlaster", _animStarBlaster);
  f("bombColBlaster", _animBombColBlaster)("bombRowBlaster", _animBombRowBlaster);
  f("bombStarBlaster", _animBombStarBlaster);
  f("super", _superExplosion)("big", _bigExplosion)("medium", _mediumExplosion)("small", _smallExplosion);
}

namespace {
template <class E>
Ref<SceneObject> Unknown(std::string_view operation, E value) {
  HybridDebug::Log(DebugLogType::Error, "Plok Anim Config : {} of type {}", operation, EnumName(value));
  return {};
}
}  // namespace

Ref<SceneObject> BrickAnimationGroup::GetAnimType(BrickType type) const {
  switch (type) {
    case BrickType::Blue: return _blue;
    case BrickType::Purple: return _purple;
    case BrickType::Green: return _green;
    case BrickType::Yellow: return _yellow;
    case BrickType::Orange: return _orange;
    case BrickType::Red: return _red;
    case BrickType::WildBrick: return _wildBrick;
  }
  return Unknown("GetAnimType", type);
}

Ref<SceneObject> PlokAnimConfig::GetAnimation(BrickType type, ExplosionType explosionType) const {
  switch (explosionType) {
    case ExplosionType::Super: return _superExplosion.GetAnimType(type);
    case ExplosionType::Big: return _bigExplosion.GetAnimType(type);
    case ExplosionType::Medium: return _mediumExplosion.GetAnimType(type);
    case ExplosionType::Small: return _smallExplosion.GetAnimType(type);
    case ExplosionType::None: break;
  }
  return Unknown("GetAnimation", explosionType);
}

Ref<SceneObject> PlokAnimConfig::GetBoosterAnim(BoosterAnimationType type,
                                                ExplosionType explosionType) const {
  switch (type) {
    case BoosterAnimationType::RowBlaster: return _animRowBlaster;
    case BoosterAnimationType::ColBlaster: return _animColBlaster;
    case BoosterAnimationType::StartBlaster: return _animStarBlaster;
    case BoosterAnimationType::BombRowBlaster: return _animBombRowBlaster;
    case BoosterAnimationType::BombColBlaster: return _animBombColBlaster;
    case BoosterAnimationType::BombStartBlaster: return _animBombStarBlaster;
    case BoosterAnimationType::WildBrick: return GetAnimation(BrickType::WildBrick, explosionType);
    case BoosterAnimationType::None: break;
  }
  return Unknown("GetBoosterAnimation", type);
}

// ---- Components

void PooingSystemSceneManager::Bind(Fields& f) { f("numberOfObjects", numberOfObjects); }

void PooingSystemSceneManager::OnCreate() {
  auto pool = ServiceLocator::Resolve<IObjectPool>();
  auto templates = ServiceLocator::Resolve<PlokAnimConfig>();
  if (!pool || !templates) return;
  pool->SetPoolInScene(Owner());
  for (auto& size : EnumEntries<ExplosionType>()) {
    if (size.value == ExplosionType::None) continue;
    for (auto& colour : EnumEntries<BrickType>())
      pool->CreateObject(numberOfObjects, templates->GetAnimation(colour.value, size.value));
    for (auto& booster : EnumEntries<BoosterAnimationType>())
      if (booster.value != BoosterAnimationType::None)
        pool->CreateObject(numberOfObjects, templates->GetBoosterAnim(booster.value, size.value));
  }
}

void PooledParticle::Init(ExplosionType explosionType, BoosterAnimationType animationType) {
  _explosionType = explosionType;
  _animationType = animationType;
  if (!_particleSystem) {
    _particleSystem = Owner()->GetInChildren<ParticleSystem>(true);
    if (!_particleSystem) return;
    _particleSystem->onStopped.Add({*this, &PooledParticle::Return});
  }
  _particleSystem->Play();
}

void PooledParticle::Return() {
  auto pool = ServiceLocator::Resolve<IObjectPool>();
  auto templates = ServiceLocator::Resolve<PlokAnimConfig>();
  if (pool && templates)
    pool->StoreObject(templates->GetBoosterAnim(_animationType, _explosionType), Owner());
}
