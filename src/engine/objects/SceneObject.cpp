#include "engine/SceneObject.h"

#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/objects/World.h"

SceneObject::SceneObject(std::string name) : name(std::move(name)) {}
SceneObject::~SceneObject() = default;

void SceneObject::Fill() {
  anchorMin = {0, 0};
  anchorMax = {1, 1};
  position = size = {0, 0};
}

Vec2 SceneObject::ParentSize() const { return parent ? parent->ActualSize() : Engine::Get().ViewSize(); }
Vec2 SceneObject::ParentPivot() const { return parent ? parent->pivot : Vec2(0.5f, 0.5f); }

Vec2 SceneObject::ActualSize() const {
  if (anchorMin == anchorMax) return size;
  return ParentSize() * (anchorMax - anchorMin) + size;
}

void SceneObject::SetActualSize(Vec2 s) {
  size = anchorMin == anchorMax ? s : s - ParentSize() * (anchorMax - anchorMin);
}

Area SceneObject::LocalArea() const {
  Vec2 s = ActualSize();
  return {-(s * pivot), s * (Vec2(1, 1) - pivot)};
}

Vec2 SceneObject::AnchorPoint() const {
  Vec2 at = anchorMin + (anchorMax - anchorMin) * pivot - ParentPivot();
  return at == Vec2() ? at : ParentSize() * at;
}

Vec2 SceneObject::LocalPosition() const { return AnchorPoint() + position; }
void SceneObject::SetLocalPosition(Vec2 p) { position = p - AnchorPoint(); }

Affine SceneObject::ToWorld() const {
  Affine own = Affine::From(LocalPosition(), angle, scale);
  return parent ? parent->ToWorld() * own : own;
}

Vec2 SceneObject::WorldPosition() const {
  return parent ? parent->ToWorld()(LocalPosition()) : LocalPosition();
}
void SceneObject::SetWorldPosition(Vec2 p) { SetLocalPosition(parent ? parent->WorldToLocal(p) : p); }

Area SceneObject::WorldArea() const {
  Area a = LocalArea();
  Affine m = ToWorld();
  Vec2 corners[] = {m(a.min), m({a.max.x, a.min.y}), m(a.max), m({a.min.x, a.max.y})};
  Area box{corners[0], corners[0]};
  for (Vec2 c : corners) {
    box.min = {std::min(box.min.x, c.x), std::min(box.min.y, c.y)};
    box.max = {std::max(box.max.x, c.x), std::max(box.max.y, c.y)};
  }
  return box;
}

float SceneObject::WorldAngle() const { return parent ? parent->WorldAngle() + angle : angle; }
Vec2 SceneObject::WorldScale() const { return parent ? parent->WorldScale() * scale : scale; }

Ref<SceneObject> SceneObject::Parent() const { return parent; }

void SceneObject::SetParent(Ref<SceneObject> to, bool keepWorld) {
  SceneObject* target = to.Get();
  for (SceneObject* o = target; o; o = o->parent)
    if (o == this) return LogError("{} can't be put below itself", name);
  if (dying || target == parent || (target && target->dying)) return;
  if (isTemplate != (target && target->isTemplate)) return LogError("{}: templates are only copied", name);

  Vec2 actual = ActualSize(), place = WorldPosition(), worldScale = WorldScale();
  float worldAngle = WorldAngle();
  auto& world = Engine::Get().TheWorld();
  auto& from = parent ? parent->children : world.roots;
  auto& into = target ? target->children : world.roots;
  auto own = std::find_if(from.begin(), from.end(), [&](auto& o) { return o.get() == this; });
  std::unique_ptr<SceneObject> self = std::move(*own);
  from.erase(own);
  parent = target;
  into.push_back(std::move(self));

  if (keepWorld) {
    Vec2 s = target ? target->WorldScale() : Vec2(1, 1);
    scale = {s.x != 0 ? worldScale.x / s.x : scale.x, s.y != 0 ? worldScale.y / s.y : scale.y};
    angle = worldAngle - (target ? target->WorldAngle() : 0);
    SetActualSize(actual);
    SetWorldPosition(place);
  }
  if (!isTemplate) world.SetActiveInTree(*this, active && (!target || target->activeInTree));
}

std::vector<Ref<SceneObject>> SceneObject::Children() const {
  std::vector<Ref<SceneObject>> copy;
  copy.reserve(children.size());
  for (auto& c : children) copy.emplace_back(c.get());
  return copy;
}

Ref<SceneObject> SceneObject::Child(int index) const {
  return index >= 0 && index < ChildCount() ? Ref<SceneObject>(children[std::size_t(index)].get()) : nullptr;
}

Ref<SceneObject> SceneObject::Find(std::string_view path) const {
  std::size_t slash = path.find('/');
  std::string_view first = path.substr(0, slash);
  for (auto& c : children) {
    if (c->name != first) continue;
    if (slash == path.npos) return c.get();
    if (auto found = c->Find(path.substr(slash + 1))) return found;
  }
  for (auto& c : children)
    if (auto found = c->Find(path)) return found;
  return {};
}

// The order of a lone template means nothing, and it has no place among the scene's roots.
int SceneObject::SiblingIndex() const {
  auto& all = parent ? parent->children : Engine::Get().TheWorld().roots;
  for (std::size_t i = 0; i < all.size(); i++)
    if (all[i].get() == this) return int(i);
  return 0;
}

void SceneObject::SetSiblingIndex(int index) {
  if (isTemplate && !parent) return;
  auto& all = parent ? parent->children : Engine::Get().TheWorld().roots;
  int from = SiblingIndex(), to = std::clamp(index, 0, int(all.size()) - 1);
  if (from < to) std::rotate(all.begin() + from, all.begin() + from + 1, all.begin() + to + 1);
  if (from > to) std::rotate(all.begin() + to, all.begin() + from, all.begin() + from + 1);
}

void SceneObject::SetBehind(Ref<SceneObject> sibling) {
  if (!sibling || sibling->parent != parent || sibling.Get() == this) return;
  int other = sibling->SiblingIndex();
  SetSiblingIndex(SiblingIndex() < other ? other - 1 : other);
}

void SceneObject::SetInFrontOf(Ref<SceneObject> sibling) {
  if (!sibling || sibling->parent != parent || sibling.Get() == this) return;
  int other = sibling->SiblingIndex();
  SetSiblingIndex(SiblingIndex() < other ? other : other + 1);
}

void SceneObject::SetActive(bool activate) {
  if (active == activate || dying) return;
  active = activate;
  if (!isTemplate)
    Engine::Get().TheWorld().SetActiveInTree(*this, active && (!parent || parent->activeInTree));
}

Ref<Component> SceneObject::AddComponent(const ComponentType& type) {
  auto made = type.create();
  Component& c = *made;
  c.owner = this;
  c.type = &type;
  components.push_back(std::move(made));
  Ref<Component> ref(c);
  if (activeInTree) Engine::Get().TheWorld().Awaken(c);
  return ref;
}

std::vector<Ref<Component>> SceneObject::Components() const {
  std::vector<Ref<Component>> all;
  for (auto& c : components) all.emplace_back(c.get());
  return all;
}
