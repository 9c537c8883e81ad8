// The life of objects, and with it what Scene.h and Component.h offer.
#include "engine/objects/World.h"

#include <algorithm>
#include <cassert>
#include <unordered_map>

#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "engine/Scene.h"

// Callbacks may make new objects; those go too, though not for ever.
void World::DestroyRoots(bool kept) {
  constexpr int Rounds = 8;
  for (int i = 0; i < Rounds; i++) {
    std::vector<Ref<SceneObject>> going;
    for (auto& root : roots)
      if (!kept ||
          std::find(keptAcrossScenes.begin(), keptAcrossScenes.end(), Ref(*root)) == keptAcrossScenes.end())
        going.emplace_back(*root);
    if (going.empty()) return;
    for (auto& root : going)
      if (root) Destroy(*root);
  }
}

void World::Clear() {
  DestroyRoots(false);
  Bury();
}

// ---- Components

Component::Component() = default;

void Component::OnUpdate() { updates = false; }
void Component::OnFixedUpdate() { fixedUpdates = false; }

bool Component::ActiveAndEnabled() const { return enabled && owner && owner->activeInTree; }

void Component::SetEnabled(bool enable) {
  if (enabled == enable) return;
  enabled = enable;
  if (!owner || !owner->activeInTree) return;
  if (enable) {
    Engine::Get().TheWorld().Awaken(*this);
  } else if (listening) {
    listening = false;
    Guard(type->name, [&] { OnDisable(); });
  }
}

RoutineHandle Component::StartRoutine(Routine routine) { return Routines::Start(std::move(routine), *this); }

namespace {
std::unordered_map<std::string_view, const ComponentType*>& Types() {
  static auto& types = *new std::unordered_map<std::string_view, const ComponentType*>;
  return types;
}
}  // namespace

void ComponentType::Add(const ComponentType& type) {
  if (!Types().emplace(type.name, &type).second) LogError("two components are called {}", type.name);
}

const ComponentType* ComponentType::Find(std::string_view name) {
  auto found = Types().find(name);
  return found == Types().end() ? nullptr : found->second;
}

const Layout& ComponentType::TheLayout() const {
  if (!layout) layout = bind(*create());
  return *layout;
}

const CopyPlan& ComponentType::TheCopyPlan() const {
  if (!copyPlan) copyPlan = std::make_shared<CopyPlan>(TheLayout());
  return *copyPlan;
}

// ---- Life

Ref<SceneObject> World::Adopt(std::unique_ptr<SceneObject> object, SceneObject* parent) {
  assert(Engine::Get().OnMainThread());
  SceneObject& o = *object;
  o.parent = parent;
  (parent ? parent->children : roots).push_back(std::move(object));
  Ref<SceneObject> ref(o);
  if (parent && parent->isTemplate)
    o.Walk([](SceneObject& part) { return part.isTemplate = true; });
  else
    SetActiveInTree(o, o.active && (!parent || parent->activeInTree));
  return ref;
}

void World::SetActiveInTree(SceneObject& object, bool active) {
  if (object.activeInTree == active) return;
  if (!active) return Sleep(object);
  object.Walk([&](SceneObject& o) {
    if (&o != &object && !o.active) return false;
    o.activeInTree = true;
    return true;
  });
  Awaken(object);
}

void World::Create(Component& c) {
  if (c.created || !c.owner->activeInTree) return;
  c.created = true;
  Guard(c.type->name, [&] { c.OnCreate(); });
}

void World::Enable(Component& c) {
  if (!c.created || c.listening || !c.enabled || !c.owner->activeInTree) return;
  Ref<Component> self(c);
  c.listening = true;
  Guard(c.type->name, [&] { c.OnEnable(); });
  if (self && c.listening) Enlist(c);
}

void World::Awaken(Component& c) {
  Ref<Component> self(c);
  Create(c);
  if (self) Enable(c);
}

void World::Awaken(SceneObject& object) {
  // Callbacks may wake others, so each call takes its own part of the list.
  std::size_t first = waking.size();
  object.Walk([&](SceneObject& o) {
    if (!o.activeInTree) return false;
    for (auto& c : o.components) waking.emplace_back(*c);
    return true;
  });
  std::size_t last = waking.size();
  for (std::size_t i = first; i < last; i++)
    if (Component* c = waking[i].Get()) Create(*c);
  for (std::size_t i = first; i < last; i++)
    if (Component* c = waking[i].Get()) Enable(*c);
  waking.resize(first);
}

void World::Enlist(Component& c) {
  if (!c.started) {
    starts.emplace_back(c);
    return;
  }
  if (c.updates && !std::exchange(c.inUpdates, true)) updates.Add(c);
  if (c.fixedUpdates && !std::exchange(c.inFixedUpdates, true)) fixedUpdates.Add(c);
}

void World::Sleep(SceneObject& object) {
  std::vector<Ref<SceneObject>> tree;
  object.Walk([&](SceneObject& o) {
    if (!o.activeInTree) return false;
    o.activeInTree = false;
    tree.emplace_back(o);
    return true;
  });
  for (auto& o : tree) {
    if (!o) continue;
    for (auto& ref : o->Components()) {
      Component* c = ref.Get();
      if (!c || !c->listening) continue;
      c->listening = false;
      Guard(c->type->name, [&] { c->OnDisable(); });
    }
    if (o && !o->activeInTree) Routines::StopAll(*o);
  }
}

void World::Destroy(SceneObject& object) {
  assert(Engine::Get().OnMainThread());
  if (object.dying) return;
  if (object.isTemplate && !object.parent)
    return LogError("{} is a template: only copies can be destroyed", object.name);
  std::vector<SceneObject*> tree;
  object.Walk([&](SceneObject& o) {
    if (o.dying) return false;
    o.dying = true;
    tree.push_back(&o);
    return true;
  });
  if (object.activeInTree) Sleep(object);
  for (SceneObject* o : tree) {
    Routines::StopAll(*o);
    for (std::size_t i = 0; i < o->components.size(); i++) {
      Component& c = *o->components[i];
      if (!c.created) continue;
      c.created = false;
      Guard(c.type->name, [&] { c.OnDestroy(); });
    }
  }
  for (SceneObject* o : tree) {
    for (auto& c : o->components) c->EndLife();
    o->EndLife();
  }
  auto& siblings = object.parent ? object.parent->children : roots;
  auto own = std::find_if(siblings.begin(), siblings.end(), [&](auto& o) { return o.get() == &object; });
  if (own == siblings.end()) return;
  deadObjects.push_back(std::move(*own));
  siblings.erase(own);
  object.parent = nullptr;
}

void World::Destroy(Component& c) {
  SceneObject& o = *c.owner;
  auto own = std::find_if(o.components.begin(), o.components.end(), [&](auto& x) { return x.get() == &c; });
  if (own == o.components.end() || o.dying) return;
  Ref<Component> self(c);
  if (c.listening) {
    c.listening = false;
    Guard(c.type->name, [&] { c.OnDisable(); });
  }
  if (c.created) {
    c.created = false;
    Guard(c.type->name, [&] { c.OnDestroy(); });
  }
  if (!self) return;  // its callbacks removed the object
  Routines::StopAll(o, &c);
  c.EndLife();
  own = std::find_if(o.components.begin(), o.components.end(), [&](auto& x) { return x.get() == &c; });
  deadComponents.push_back(std::move(*own));
  o.components.erase(own);
}

void World::DestroyLater(Ref<Tracked> what, float delay) {
  delayed.push_back({what, Engine::Get().clock.now + delay});
}

void World::RunDelayedRemovals() {
  double now = Engine::Get().clock.now;
  std::vector<Ref<Tracked>> due;
  std::erase_if(delayed, [&](Delayed& d) {
    if (d.when > now) return !d.what;
    due.push_back(d.what);
    return true;
  });
  for (auto& d : due) {
    if (auto o = d.As<SceneObject>()) Destroy(*o);
    if (auto c = d.As<Component>()) Destroy(*c);
  }
}

void World::Bury() {
  Routines::EndOrphans();
  // What dies here may let go of more.
  while (!deadObjects.empty() || !deadComponents.empty()) {
    auto objects = std::move(deadObjects);
    auto components = std::move(deadComponents);
    deadObjects.clear();
    deadComponents.clear();
  }
}

// ---- A frame's callbacks

void World::RunStarts() {
  // A start may make objects that start in the same round.
  for (std::size_t i = 0; i < starts.size(); i++) {
    Component* c = starts[i].Get();
    if (!c || c->started || !c->listening) continue;
    c->started = true;
    c->turn = ++lastTurn;
    Guard(c->type->name, [&] { c->OnStart(); });
    if (starts[i] && c->listening) Enlist(*c);
  }
  starts.clear();
}

void World::Turns::Add(Component& c) { fresh.emplace_back(c); }

template <class Call>
void World::Turns::Run(Call&& call) {
  if (!fresh.empty()) {
    auto earlier = [](const Ref<Component>& a, const Ref<Component>& b) { return a->turn < b->turn; };
    std::erase_if(fresh, [](auto& c) { return !c; });
    std::erase_if(list, [](auto& c) { return !c; });
    list.insert(list.end(), fresh.begin(), fresh.end());
    if (!std::is_sorted(list.begin(), list.end(), earlier)) std::sort(list.begin(), list.end(), earlier);
    fresh.clear();
  }
  std::size_t kept = 0;
  for (auto& entry : list) {
    Component* c = entry.Get();
    if (!c) continue;
    Ref<Component> self = entry;
    if (call(*c)) list[kept++] = self;
  }
  list.resize(kept);
}

void World::RunUpdates() {
  updates.Run([](Component& c) {
    Ref<Component> self(c);
    if (c.listening) Guard(c.type->name, [&] { c.OnUpdate(); });
    return self && (c.inUpdates = c.updates && c.listening);
  });
}

void World::RunFixedUpdates() {
  fixedUpdates.Run([](Component& c) {
    Ref<Component> self(c);
    if (c.listening) Guard(c.type->name, [&] { c.OnFixedUpdate(); });
    return self && (c.inFixedUpdates = c.fixedUpdates && c.listening);
  });
}

// ---- Scene.h

Ref<SceneObject> Instantiate(Ref<SceneObject> original, Ref<SceneObject> parent) {
  if (!original) return {};
  auto& world = Engine::Get().TheWorld();
  return world.Adopt(world.Copy(*original), parent.Get());
}

Ref<SceneObject> InstantiateAt(Ref<SceneObject> original, Vec2 worldPosition, Ref<SceneObject> parent) {
  if (!original) return {};
  auto& world = Engine::Get().TheWorld();
  auto copy = world.Copy(*original);
  SceneObject& o = *copy;
  // Placed before it wakes: effects take their rest values then.
  Affine place = parent ? parent->ToWorld().Inverse() : Affine();
  Vec2 view = Engine::Get().ViewSize();
  Vec2 size = parent ? parent->ActualSize() : view, pivot = parent ? parent->pivot : Vec2(0.5f, 0.5f);
  o.position = place(worldPosition) - size * (o.anchorMin + (o.anchorMax - o.anchorMin) * o.pivot - pivot);
  return world.Adopt(std::move(copy), parent.Get());
}

Ref<SceneObject> NewObject(std::string name, Ref<SceneObject> parent) {
  return Engine::Get().TheWorld().Adopt(std::make_unique<SceneObject>(std::move(name)), parent.Get());
}

void Destroy(Ref<SceneObject> object, float delay) {
  if (!object) return;
  auto& world = Engine::Get().TheWorld();
  delay > 0 ? world.DestroyLater(Ref<Tracked>(object), delay) : world.Destroy(*object);
}

void Destroy(Ref<Component> component, float delay) {
  if (!component) return;
  auto& world = Engine::Get().TheWorld();
  delay > 0 ? world.DestroyLater(Ref<Tracked>(component), delay) : world.Destroy(*component);
}

std::vector<Ref<SceneObject>> SceneRoots() {
  std::vector<Ref<SceneObject>> all;
  for (auto& r : Engine::Get().TheWorld().roots) all.emplace_back(r.get());
  return all;
}

namespace {
template <class Test>
void Collect(bool inactive, std::vector<Ref<SceneObject>>& found, Test&& test) {
  for (auto& root : SceneRoots())
    root->Walk([&](SceneObject& o) {
      if (!inactive && !o.ActiveInTree()) return false;
      if (test(o)) found.emplace_back(o);
      return true;
    });
}
}  // namespace

Ref<SceneObject> FindObject(std::string_view name, bool inactive) {
  std::vector<Ref<SceneObject>> found;
  Collect(inactive, found, [&](SceneObject& o) { return found.empty() && o.name == name; });
  return found.empty() ? Ref<SceneObject>() : found.front();
}

std::vector<Ref<SceneObject>> FindTagged(std::string_view tag, bool inactive) {
  std::vector<Ref<SceneObject>> found;
  Collect(inactive, found, [&](SceneObject& o) { return o.tag == tag; });
  return found;
}

// ---- Scenes

void KeepAcrossScenes(Ref<SceneObject> object) {
  if (!object) return;
  object->SetParent(nullptr);
  Engine::Get().TheWorld().keptAcrossScenes.push_back(object);
}

void World::ChangeScene() {
  if (wantedScene.empty()) return;
  std::string name = std::exchange(wantedScene, {});
  auto scene = LoadTemplate("Scenes/" + name);
  if (!scene) return LogError("there is no scene \"{}\"", name);
  std::erase_if(keptAcrossScenes, [](auto& o) { return !o; });
  DestroyRoots(true);
  Bury();
  activeScene = name;
  Ref<SceneObject> root = Adopt(Copy(*scene), nullptr);
  if (root) root->SetFirst();  // below what is kept
  Scenes::OnLoaded()(activeScene);
}

void Scenes::Load(std::string_view name) { Engine::Get().TheWorld().AskForScene(std::string(name)); }
std::string Scenes::ActiveName() { return Engine::Get().TheWorld().activeScene; }
Event<const std::string&>& Scenes::OnLoaded() { return Engine::Get().TheWorld().onSceneLoaded; }
bool Scenes::Loading() { return !Engine::Get().TheWorld().wantedScene.empty(); }
