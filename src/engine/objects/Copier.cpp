#include "engine/objects/Copier.h"

#include <cstring>

using Kind = ValueType::Kind;

namespace {

// A record may hold a list of its own kind; what is being looked at already is not asked again.
bool MayRefer(const ValueType& type, std::vector<const ValueType*>& asked) {
  if (type.kind == Kind::OBJECT || type.kind == Kind::COMPONENT) return true;
  if (std::find(asked.begin(), asked.end(), &type) != asked.end()) return false;
  asked.push_back(&type);
  if (type.item) return MayRefer(*type.item(), asked);
  if (type.layout)
    for (auto& f : type.layout()->fields)
      if (MayRefer(*f.type, asked)) return true;
  return false;
}

}  // namespace

CopyPlan::CopyPlan(const Layout& layout) {
  auto fields = layout.fields;
  std::sort(fields.begin(), fields.end(), [](auto& a, auto& b) { return a.offset < b.offset; });
  for (auto& f : fields) {
    std::vector<const ValueType*> asked;
    // A pointer to a record is not shared with the copy, so it is never just assigned.
    if (MayRefer(*f.type, asked) || f.type->kind == Kind::POINTER) references.push_back(f);
    if (!f.type->trivial)
      assigned.push_back(f);
    else if (!bytes.empty() && bytes.back().offset + bytes.back().size == f.offset)
      bytes.back().size += f.type->size;
    else
      bytes.push_back({f.offset, f.type->size});
  }
}

void Copier::Remember(const Tracked& from, const Tracked& to) {
  if (twins.size() < 2 * (used + 1)) {
    std::vector<Twin> old(std::max<std::size_t>(256, twins.size() * 2));
    std::swap(old, twins);
    used = 0;
    for (auto& t : old)
      if (t.original.Given()) Put(t);
  }
  Put({from.Life(), to.Life(), reinterpret_cast<const char*>(&to) - reinterpret_cast<const char*>(&from)});
}

void Copier::Put(const Twin& twin) {
  std::size_t mask = twins.size() - 1, i = twin.original.Key() >> 32 & mask;
  while (twins[i].original.Given()) i = (i + 1) & mask;
  twins[i] = twin;
  used++;
}

const Copier::Twin* Copier::Find(LifeRef original) const {
  std::size_t mask = twins.size() - 1, i = original.Key() >> 32 & mask;
  for (; twins[i].original.Given(); i = (i + 1) & mask)
    if (twins[i].original == original) return &twins[i];
  return nullptr;
}

std::unique_ptr<SceneObject> Copier::Copy(const SceneObject& original) {
  auto made = CopyObject(original);
  for (auto [from, to] : pairs) {
    auto& plan = from->type->TheCopyPlan();
    auto source = reinterpret_cast<const char*>(from);
    auto target = reinterpret_cast<char*>(to);
    for (auto& run : plan.bytes) std::memcpy(target + run.offset, source + run.offset, run.size);
    for (auto& f : plan.assigned) f.type->assign(f.In(to), f.In(from));
    for (auto& f : plan.references) Redirect(*f.type, f.In(to));
  }
  pairs.clear();
  used = 0;
  // Emptied for the next copy; after a whole scene it starts small again.
  if (twins.size() > 1024) twins = {};
  std::fill(twins.begin(), twins.end(), Twin());
  return made;
}

std::unique_ptr<SceneObject> Copier::CopyObject(const SceneObject& from) {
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
  Remember(from, *to);
  to->components.reserve(from.components.size());
  for (auto& c : from.components) {
    auto made = c->type->create();
    made->owner = to.get();
    made->type = c->type;
    made->enabled = c->enabled;
    Remember(*c, *made);
    pairs.push_back({c.get(), made.get()});
    to->components.push_back(std::move(made));
  }
  to->children.reserve(from.children.size());
  for (auto& child : from.children) {
    to->children.push_back(CopyObject(*child));
    to->children.back()->parent = to.get();
  }
  return to;
}

void Copier::Redirect(const ValueType& type, void* value) {
  switch (type.kind) {
    case Kind::OBJECT:
    case Kind::COMPONENT:
      if (auto* twin = Find(type.life(value))) type.moveRef(value, twin->shift, twin->copy);
      return;
    case Kind::POINTER:
      if (type.count(value)) type.detach(value);
      [[fallthrough]];
    case Kind::LIST:
    case Kind::OPTIONAL:
      for (std::size_t i = 0, n = type.count(value); i < n; i++) Redirect(*type.item(), type.at(value, i));
      return;
    case Kind::MAP: {
      struct Context {
        Copier& copier;
        const ValueType& item;
      } context{*this, *type.item()};
      type.each(value, &context, [](void* c, std::string_view, void* item) {
        static_cast<Context*>(c)->copier.Redirect(static_cast<Context*>(c)->item, item);
      });
      return;
    }
    case Kind::RECORD:
      for (auto& f : type.layout()->fields) Redirect(*f.type, f.In(value));
      return;
    default: return;
  }
}
