#include "engine/World.h"

#include <algorithm>
#include <unordered_map>

#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "engine/Scene.h"

World::World() = default;

World::~World() {
  while (!roots.empty()) Destroy(*roots.back());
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
    Engine::Get().TheWorld().Awaken(*owner);
  } else if (listening) {
    listening = false;
    Guard(type->name, [&] { OnDisable(); });
  }
}

RoutineHandle Component::StartRoutine(Routine routine) { return Routines::Start(std::move(routine), *owner); }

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

// ---- Life

Ref<SceneObject> World::Adopt(std::unique_ptr<SceneObject> object, SceneObject* parent) {
  SceneObject& o = *object;
  o.parent = parent;
  (parent ? parent->children : roots).push_back(std::move(object));
  Ref<SceneObject> ref(o);
  if (!parent || !parent->isTemplate) SetActiveInTree(o, o.active && (!parent || parent->activeInTree));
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

void World::Awaken(SceneObject& object) {
  std::vector<Ref<Component>> fresh;
  object.Walk([&](SceneObject& o) {
    if (!o.activeInTree) return false;
    for (auto& c : o.components)
      if (!c->created || (c->enabled && !c->listening)) fresh.emplace_back(c.get());
    return true;
  });
  for (auto& ref : fresh) {
    Component* c = ref.Get();
    if (!c || c->created || !c->owner->activeInTree) continue;
    c->created = true;
    Guard(c->type->name, [&] { c->OnCreate(); });
  }
  for (auto& ref : fresh) {
    Component* c = ref.Get();
    if (!c || c->listening || !c->enabled || !c->owner->activeInTree) continue;
    c->listening = true;
    Guard(c->type->name, [&] { c->OnEnable(); });
    if (ref && c->listening) Enlist(*c);
  }
}

void World::Enlist(Component& c) {
  if (!c.started) {
    starts.emplace_back(c);
    return;
  }
  if (c.updates) updates.emplace_back(c);
  if (c.fixedUpdates) fixedUpdates.emplace_back(c);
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
  if (object.dying) return;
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
    Guard(c->type->name, [&] { c->OnStart(); });
    if (starts[i] && c->listening) Enlist(*c);
  }
  starts.clear();
}

namespace {
template <class Call>
void RunList(std::vector<Ref<Component>>& list, Call&& call) {
  std::size_t kept = 0, count = list.size();
  for (std::size_t i = 0; i < count; i++) {
    Component* c = list[i].Get();
    if (!c || !call(*c)) continue;
    list[kept++] = list[i];
  }
  list.erase(list.begin() + std::ptrdiff_t(kept), list.begin() + std::ptrdiff_t(count));
}
}  // namespace

void World::RunUpdates() {
  RunList(updates, [](Component& c) {
    if (!c.listening) return false;
    Ref<Component> self(c);
    Guard(c.type->name, [&] { c.OnUpdate(); });
    return self && c.updates && c.listening;
  });
}

void World::RunFixedUpdates() {
  RunList(fixedUpdates, [](Component& c) {
    if (!c.listening) return false;
    Ref<Component> self(c);
    Guard(c.type->name, [&] { c.OnFixedUpdate(); });
    return self && c.fixedUpdates && c.listening;
  });
}

// ---- Copies

namespace {
using Twins = std::unordered_map<const Tracked*, Tracked*>;


// References inside the copied tree point into the copy.
void Redirect(const ValueType& type, void* value, const Twins& twins) {
  using Kind = ValueType::Kind;
  switch (type.kind) {
    case Kind::OBJECT:
    case Kind::COMPONENT:
      if (Tracked* target = type.referred(value))
        if (auto twin = twins.find(target); twin != twins.end()) type.refer(value, twin->second);
      break;
    case Kind::LIST:
    case Kind::OPTIONAL:
      for (std::size_t i = 0, n = type.count(value); i < n; i++) Redirect(*type.item(), type.at(value, i), twins);
      break;
    case Kind::RECORD:
      for (auto& f : type.layout()->fields) Redirect(*f.type, f.In(value), twins);
      break;
    default:
      break;
  }
}
}  // namespace

std::unique_ptr<SceneObject> World::Copy(SceneObject& original) {
  Twins twins;
  std::vector<std::pair<Component*, Component*>> pairs;
  auto copy = [&](auto& self, SceneObject& from) -> std::unique_ptr<SceneObject> {
    auto to = std::make_unique<SceneObject>(from.name);
    to->tag = from.tag;
    to->position = from.position;
    to->size = from.size;
    to->scale = from.scale;
    to->angle = from.angle;
    to->pivot = from.pivot;
    to->anchorMin = from.anchorMin;
    to->anchorMax = from.anchorMax;
    to->active = from.active;
    twins.emplace(&from, to.get());
    for (auto& c : from.components) {
      auto made = c->type->create();
      made->owner = to.get();
      made->type = c->type;
      made->enabled = c->enabled;
      twins.emplace(c.get(), made.get());
      pairs.emplace_back(c.get(), made.get());
      to->components.push_back(std::move(made));
    }
    for (auto& child : from.children) {
      to->children.push_back(self(self, *child));
      to->children.back()->parent = to.get();
    }
    return to;
  };
  auto made = copy(copy, original);
  for (auto [from, to] : pairs)
    for (auto& f : from->type->TheLayout().fields) {
      f.type->assign(f.In(to), f.In(from));
      Redirect(*f.type, f.In(to), twins);
    }
  return made;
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

namespace {
constexpr std::string_view SceneNames[] = {"Launch", "Home", "Map", "Game"};
}  // namespace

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
  for (auto& root : SceneRoots())
    if (root && std::find(keptAcrossScenes.begin(), keptAcrossScenes.end(), root) == keptAcrossScenes.end())
      Destroy(*root);
  Bury();
  activeScene = name;
  Adopt(Copy(*scene), nullptr);
}

void Scenes::Load(std::string_view name) { Engine::Get().TheWorld().AskForScene(std::string(name)); }
void Scenes::Load(int number) {
  if (number < 0 || number >= int(std::size(SceneNames))) return LogError("there is no scene number {}", number);
  Load(SceneNames[number]);
}
std::string Scenes::ActiveName() { return Engine::Get().TheWorld().activeScene; }
bool Scenes::Loading() { return !Engine::Get().TheWorld().wantedScene.empty(); }
