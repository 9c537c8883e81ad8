/*
 * Builds a tree of scene objects from a parsed file, or fills a plain record from one. Build first
 * makes the objects and components and notes each element in `made`; LoadObject then goes through
 * `made` twice, for the attributes of objects and then for the fields of components, so that
 * references find their targets in place. Texts reach fields through SetValue, which chooses by
 * the kind of the type and hands lists and references on. A mistake in a value is reported with
 * its place and loading goes on with the rest.
 */
#include "engine/loading/TemplateLoader.h"

#include <algorithm>

#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "engine/objects/World.h"

namespace {

// The elements that are objects, and the components they stand for.
struct ObjectElement {
  std::string_view name;
  std::vector<std::string_view> components;
  std::string_view field = {}, value = {};  // set on the last component
  bool reachesBelow = false;                // attributes may belong to what the element is made of
};
// Build asks this table first; an element not found here is taken as a component of the object
// around it. A row, for example, is an object with a LayoutGroup whose `kind` is read from "ROW".
const ObjectElement ObjectElements[] = {
    {"node", {}},
    {"use", {}, {}, {}, true},
    {"image", {"Image"}},
    {"text", {"Text"}},
    {"button", {"Image", "Button"}, {}, {}, true},
    {"toggle", {"Image", "Toggle"}, {}, {}, true},
    {"input", {"Image", "InputField"}, {}, {}, true},
    {"scroll", {"TapArea", "ClipArea", "ScrollArea"}},
    {"row", {"LayoutGroup"}, "kind", "ROW"},
    {"column", {"LayoutGroup"}, "kind", "COLUMN"},
    {"grid", {"LayoutGroup"}, "kind", "GRID"},
};

const ObjectElement* FindElement(std::string_view name) {
  for (auto& e : ObjectElements)
    if (e.name == name) return &e;
  return nullptr;
}

// "fill", "top", "bottom left", a point "0.5 1" or an area "0 0 1 0.5" of the parent's rectangle.
bool ReadAnchor(std::string_view text, Area& anchor) {
  if (text == "fill") return anchor = {{0, 0}, {1, 1}}, true;
  Vec2 point;
  // Numbers are tried before words. A point makes min and max equal, so nothing is spanned; a lone
  // "0.5" counts as the point (0.5, 0.5).
  if (values::ReadPlain(text, point)) return anchor = {point, point}, true;
  Area area;
  if (values::ReadPlain(text, area)) return anchor = area, true;
  // Words start from the middle and each side moves one axis: "top" gives (0.5, 1), "bottom left"
  // (0, 0). An empty text stays in the middle. Two spaces in a row make an empty word, which is
  // refused.
  point = {0.5f, 0.5f};
  while (!text.empty()) {
    auto word = text.substr(0, text.find(' '));
    text.remove_prefix(std::min(word.size() + 1, text.size()));
    if (word == "left")
      point.x = 0;
    else if (word == "right")
      point.x = 1;
    else if (word == "bottom")
      point.y = 0;
    else if (word == "top")
      point.y = 1;
    else if (word != "center")
      return false;
  }
  return anchor = {point, point}, true;
}

// The attributes that belong to the object itself.
struct ObjectAttribute {
  // `kind` ends the sentence "... is no ..." that SetObjectAttribute reports when `set` returns
  // false.
  std::string_view name, kind;
  bool (*set)(SceneObject& object, std::string_view text);
};
// Makes a plain function for each member, so that the table can hold pointers to them; the
// member's type decides how the text is read.
template <auto Member>
bool SetMember(SceneObject& o, std::string_view text) {
  return TypeOf<std::remove_cvref_t<decltype(o.*Member)>>()->read(&(o.*Member), text);
}
const ObjectAttribute ObjectAttributes[] = {
    {"name", "name", SetMember<&SceneObject::name>},
    {"tag", "tag", SetMember<&SceneObject::tag>},
    {"active", "true or false",
     [](SceneObject& o, std::string_view text) {
       bool active;
       if (!values::ReadFlag(text, active)) return false;
       o.SetActive(active);
       return true;
     }},
    {"pos", "place (x y)", SetMember<&SceneObject::position>},
    {"size", "size (width height)", SetMember<&SceneObject::size>},
    {"box", "size (width height)", SetMember<&SceneObject::size>},
    {"scale", "scale", SetMember<&SceneObject::scale>},
    {"angle", "angle in degrees", SetMember<&SceneObject::angle>},
    {"pivot", "point (x y, 0 to 1)", SetMember<&SceneObject::pivot>},
    {"anchor", "anchor (fill, top left, x y, or left bottom right top)",
     [](SceneObject& o, std::string_view text) {
       Area anchor;
       if (!ReadAnchor(text, anchor)) return false;
       o.anchorMin = anchor.min;
       o.anchorMax = anchor.max;
       // Along what is spanned `size` is added to the span: nothing, unless it is given too.
       if (anchor.min.x != anchor.max.x) o.size.x = 0;
       // With "0 1 1 1" only x is spanned: size.x becomes 0 and size.y is kept. FillObject handles
       // the anchor before the other attributes, so a given size isn't wiped out here.
       if (anchor.min.y != anchor.max.y) o.size.y = 0;
       return true;
     }},
};

const ObjectAttribute* FindAttribute(std::string_view name) {
  for (auto& a : ObjectAttributes)
    if (a.name == name) return &a;
  return nullptr;
}

// Where an object has a component `of`, one of type `added` may be put beside it on demand: when
// an attribute names one of its fields, or when a reference asks for that type.
struct CompanionType {
  std::string_view of, added;
};
// Made at first use and never destroyed, so Companion objects can register during static
// initialization in any order. The entries hold views; the names given must outlive them.
std::vector<CompanionType>& Companions() {
  static auto& all = *new std::vector<CompanionType>;
  return all;
}

bool IsElement(pugi::xml_node n) { return n.type() == pugi::node_element; }

// Counts levels including the object itself: 1 for an object without children.
int HeightOf(const SceneObject& object) {
  int height = 0;
  for (auto& c : object.Children()) height = std::max(height, HeightOf(*c));
  return height + 1;
}

}  // namespace

Companion::Companion(std::string_view of, std::string_view added) { Companions().push_back({of, added}); }

bool TemplateLoader::IsObject(std::string_view element) { return FindElement(element) != nullptr; }

// ---- The tree

std::unique_ptr<SceneObject> TemplateLoader::LoadObject(std::string_view path) {
  auto root = Build(file.Root(), 1);
  if (!root) return nullptr;
  // "UI/Tip" gives "Tip". Without a slash rfind returns npos, and npos + 1 is 0, so the whole path
  // is taken.
  if (root->name.empty()) root->name = path.substr(path.rfind('/') + 1);
  // Objects first: their attributes may bring components to which others refer.
  for (bool components : {false, true})
    for (std::size_t i = 0; i < made.size(); i++) {
      // The first round takes the entries of objects, the second those of components, both in the
      // order they were made.
      if ((made[i].component != nullptr) != components) continue;
      // Find starts from here when a value refers to "#name".
      scope = made[i].object;
      if (!components)
        FillObject(made[i]);
      else
        FillRecord(made[i].component->type->TheLayout(), made[i].component, made[i].element,
                   made[i].component->type->name, made[i].component);
    }
  return root;
}

std::unique_ptr<SceneObject> TemplateLoader::Build(pugi::xml_node element, int depth) {
  // The element must be in the table: LoadTemplate checks the root with IsObject, and the loop
  // over children below checks the others.
  const ObjectElement& kind = *FindElement(element.name());
  if (objects >= MostObjects) {
    // Equal just once, because the count goes one past the limit here. The complaint therefore
    // appears a single time, however many elements follow.
    if (objects++ == MostObjects)
      file.Complain(element, {}, fmt::format("more than {} objects", MostObjects));
    return nullptr;
  }
  objects++;

  std::unique_ptr<SceneObject> object;
  // When a piece can't be had, the element still becomes an empty object, so its children and the
  // attributes of the object itself have somewhere to go.
  if (kind.name == "use") object = CopyPiece(element, depth);
  if (!object) object = std::make_unique<SceneObject>();
  // Walks down the tree because a copied piece brings objects of its own, which now belong to this
  // template.
  object->Walk([](SceneObject& o) { return o.isTemplate = true; });
  for (auto type : kind.components)
    if (auto* t = ComponentType::Find(type))
      object->AddComponent(*t);
    else
      file.Complain(element, {}, fmt::format("there is no component {}", type));
  // Set while building, before attributes are filled, so a `kind` written in the file overrides
  // it.
  if (!kind.field.empty() && !object->components.empty())
    if (Place p = FindField(*object, kind.field)) p.field->type->read(p.field->In(p.component), kind.value);

  // Set already here because `names` must be complete before references are looked up. Without the
  // attribute a used piece keeps the name it came with.
  if (auto name = element.attribute("name")) object->name = name.value();
  // Of a used piece only the top object is listed; those inside it are reached by a path such as
  // "Yes/Icon".
  if (!object->name.empty()) names.emplace(object->name, object.get());
  // The count of children is taken before the file's own are added below. It tells FindFieldBelow
  // which ones came with a used piece.
  made.push_back({element, object.get(), nullptr, object->children.size()});

  // Components that the element or the piece brought, each to be claimed at most once. A second
  // element of the same type then gets a component of its own.
  std::vector<Component*> unclaimed;
  for (auto& c : object->components) unclaimed.push_back(c.get());
  for (auto child : element.children()) {
    if (!IsElement(child)) continue;
    if (!FindElement(child.name())) {
      BuildComponent(child, *object, unclaimed);
    } else if (auto below = Build(child, depth + 1)) {
      // The raw pointer stays good when the unique_ptr is moved, as the object itself stays where
      // it is.
      below->parent = object.get();
      object->children.push_back(std::move(below));
    }
  }
  return object;
}

// Returns a copy of the template's tree, or null after a complaint. The template is shared through
// the Store and must stay as it is for other users.
std::unique_ptr<SceneObject> TemplateLoader::CopyPiece(pugi::xml_node element, int depth) {
  std::string_view path = element.attribute("template").value();
  if (path.empty()) return file.Complain(element, {}, "use names no template"), nullptr;
  LogPlace place(file.Place(element, "template"));
  auto piece = LoadTemplate(path);
  if (!piece) return nullptr;  // the loader has said why; an empty object keeps its place
  int count = 0;
  piece->Walk([&](SceneObject&) { return ++count; });
  // Build has already counted the object for this element, and the piece's top object takes its
  // place, hence the - 1: a piece of three objects adds two.
  if (objects + count - 1 > MostObjects) return LogError("more than {} objects", MostObjects), nullptr;
  // The top of the piece stands at `depth` itself. At depth 60 a piece of height 5 reaches 60 + 5
  // - 1 = 64 and is allowed; height 6 is refused.
  if (depth + HeightOf(*piece) - 1 > ContentFile::MostDepth)
    return LogError("objects are nested deeper than {}", ContentFile::MostDepth), nullptr;
  objects += count - 1;
  return Engine::Get().TheWorld().Copy(*piece);
}

void TemplateLoader::BuildComponent(pugi::xml_node element, SceneObject& object,
                                    std::vector<Component*>& unclaimed) {
  auto* type = ComponentType::Find(element.name());
  if (!type) {
    // Only words the message: a small first letter suggests a mistyped element such as "imge", a
    // capital one a component.
    bool lower = element.name()[0] >= 'a' && element.name()[0] <= 'z';
    return file.Complain(element, {},
                         fmt::format("there is no {} {}", lower ? "element" : "component", element.name()));
  }
  // Names the component that the element or the used piece brought, if there is one, else a new one.
  auto own = std::find_if(unclaimed.begin(), unclaimed.end(), [&](Component* c) { return c->type == type; });
  Component* component;
  if (own != unclaimed.end()) {
    component = *own;
    unclaimed.erase(own);
  } else {
    component = object.AddComponent(*type).Get();
  }
  // Just noted here; the fields are filled in LoadObject's second round, when the file's objects
  // exist. The child count has no use for a component.
  made.push_back({element, &object, component, 0});
}

// ---- Attributes of objects

TemplateLoader::Place TemplateLoader::FindField(SceneObject& object, std::string_view name) {
  // Components are asked in the order they stand in the object, so the first with a field of that
  // name gets the value.
  for (auto& c : object.components)
    if (auto* f = c->type->TheLayout().FindField(name)) return {c.get(), f};
  return {};
}

// Adds a component without looking whether the object has one of that type. Call it only after
// FindField has failed for the same object and name: a component already there would have been
// found by that.
TemplateLoader::Place TemplateLoader::FindCompanionField(SceneObject& object, std::string_view name) {
  for (auto& companion : Companions())
    for (auto& c : object.components) {
      if (c->type->name != companion.of) continue;
      auto* type = ComponentType::Find(companion.added);
      auto* field = type ? type->TheLayout().FindField(name) : nullptr;
      // Adding changes the list that the loop runs over, so it must return at once.
      if (field) return {object.AddComponent(*type).Get(), field};
      // Another component of the same type would give the same answer.
      break;
    }
  return {};
}

// The first component that names the field, from the object down; of a used piece, only what came with it.
TemplateLoader::Place TemplateLoader::FindFieldBelow(const Made& m, std::string_view name) {
  // For a used piece the children written inside the element are left out, so an attribute of
  // "use" can't slip into them.
  std::size_t own = std::string_view(m.element.name()) == "use" ? m.ownChildren : m.object->children.size();
  // The whole tree is searched for an existing field before a companion is added anywhere. In a
  // single round, a companion on the top object would win over a field that a child already has.
  for (auto find : {&FindField, &FindCompanionField}) {
    Place found = find(*m.object, name);
    for (std::size_t i = 0; !found && i < own; i++)
      m.object->children[i]->Walk([&](SceneObject& o) {
        // The test keeps the first find, should the walk visit more objects after it.
        if (!found) found = find(o, name);
        return !found;
      });
    if (found) return found;
  }
  return {};
}

void TemplateLoader::FillObject(const Made& m) {
  RefuseText(m.element);
  // The anchor decides what the size means.
  if (auto anchor = m.element.attribute("anchor")) SetObjectAttribute(m, anchor, *m.object, "anchor");
  for (auto a : m.element.attributes()) {
    std::string_view name = a.name();
    // The anchor was set above; setting it again would reset a size given in between. "template"
    // was used by CopyPiece.
    if (name == "anchor" || (name == "template" && std::string_view(m.element.name()) == "use")) continue;
    // The last dot separates the object from its field: "Yes/Icon.color" means `color` on the
    // object Yes/Icon. The target is then handled like the element's own object, with all its
    // present children counted as its own.
    std::size_t dot = name.rfind('.');
    if (dot == name.npos) {
      SetObjectAttribute(m, a, *m.object, name);
    } else if (auto target = m.object->Find(name.substr(0, dot))) {
      SetObjectAttribute({m.element, target.Get(), nullptr, target->children.size()}, a, *target,
                         name.substr(dot + 1));
    } else {
      file.Complain(m.element, name,
                    fmt::format("there is no {} in {}", name.substr(0, dot), m.object->name));
    }
  }
}

void TemplateLoader::SetObjectAttribute(const Made& m, pugi::xml_attribute a, SceneObject& object,
                                        std::string_view name) {
  std::string_view text = a.value();
  // The object's own attributes come first, so "size" means the object's size even where a
  // component has a field of that name. Next come its components, and last the objects below or a
  // companion.
  if (auto* own = FindAttribute(name)) {
    if (!own->set(object, text))
      file.Complain(m.element, a.name(), fmt::format("{}: \"{}\" is no {}", a.name(), text, own->kind));
    return;
  }
  Place place = FindField(object, name);
  if (!place)
    place = FindElement(m.element.name())->reachesBelow ? FindFieldBelow(m, name)
                                                        : FindCompanionField(object, name);
  if (place) return SetValue(*place.field->type, place.field->In(place.component), text, m.element, a.name());
  std::string_view element = m.element.name();
  // For a used piece the message names the template, which tells more than "use".
  if (element == "use") element = m.element.attribute("template").value();
  file.Complain(m.element, a.name(), fmt::format("{} has no field {}", element, a.name()));
}

// ---- Values

void TemplateLoader::LoadRecord(const Layout& layout, void* record) {
  // The root element is the record itself, so its attributes and children are the fields.
  FillRecord(layout, record, file.Root(), file.Root().name());
}

// Reports text between elements but doesn't stop the load. Elements of simple types don't come
// here, as their text is the value.
void TemplateLoader::RefuseText(pugi::xml_node element) const {
  for (auto child : element.children())
    if (child.type() == pugi::node_pcdata || child.type() == pugi::node_cdata)
      file.Complain(element, {},
                    fmt::format("stray text \"{}\"", std::string_view(child.value()).substr(0, 40)));
}

// Attributes come first, then child elements. With a component given, "enabled" is accepted beside
// the fields of its layout, though a field of that name would go first. `known` is one more
// attribute that is passed over without a complaint.
void TemplateLoader::FillRecord(const Layout& layout, void* record, pugi::xml_node element,
                                std::string_view label, Component* component, std::string_view known) {
  RefuseText(element);
  for (auto a : element.attributes()) {
    std::string_view name = a.name();
    if (auto* field = layout.FindField(name)) {
      SetValue(*field->type, field->In(record), a.value(), element, name);
    } else if (component && name == "enabled") {
      if (!values::ReadFlag(a.value(), component->enabled))
        file.Complain(element, name, "enabled is true or false");
    } else if (name != known) {
      file.Complain(element, name, fmt::format("{} has no field {}", label, name));
    }
  }
  // Fields already emptied in this call. Three elements for one list thus leave three items: the
  // first clears what was there, even if an attribute had set it, and the others only append.
  std::vector<const Field*> begun;
  for (auto child : element.children()) {
    if (!IsElement(child)) continue;
    auto* field = layout.FindField(child.name());
    if (!field) {
      file.Complain(child, {}, fmt::format("{} has no field {}", label, child.name()));
      continue;
    }
    // What a file lists takes the place of what was there.
    if (field->type->clear && std::find(begun.begin(), begun.end(), field) == begun.end()) {
      field->type->clear(field->In(record));
      begun.push_back(field);
    }
    FillValue(*field->type, field->In(record), child);
  }
}

void TemplateLoader::FillValue(const ValueType& type, void* value, pugi::xml_node element) {
  using Kind = ValueType::Kind;
  switch (type.kind) {
    case Kind::RECORD:
      // "key" is let through because the record may be an item of a map, whose key the MAP case
      // has already read.
      FillRecord(*type.layout(), value, element, element.name(), nullptr, "key");
      // Checked once the fields are filled, since the fault may lie in how they fit together.
      if (auto fault = type.fault ? type.fault(value) : std::string_view(); !fault.empty())
        file.Complain(element, {}, fault);
      return;
    // `append` makes the new item and returns where it lies, and the same element then fills it.
    // Clearing is left to FillRecord, which does it once per field.
    case Kind::LIST:
    case Kind::OPTIONAL:
    case Kind::POINTER: return FillValue(*type.item(), type.append(value), element);
    case Kind::MAP:
      if (!element.attribute("key"))
        return file.Complain(element, {}, fmt::format("{} needs a key", element.name()));
      return FillValue(*type.item(), type.insert(value, element.attribute("key").value()), element);
    default:
      // A simple value is the element's text, so attributes would be lost without notice; only a
      // map's key is expected.
      for (auto a : element.attributes())
        if (std::string_view(a.name()) != "key")
          file.Complain(element, a.name(), fmt::format("{} takes its value as text", element.name()));
      return SetValue(type, value, element.child_value(), element, {});
  }
}

void TemplateLoader::SetValue(const ValueType& type, void* value, std::string_view text,
                              pugi::xml_node element, std::string_view attribute) {
  using Kind = ValueType::Kind;
  auto wrong = [&](std::string_view why) {
    file.Complain(element, attribute,
                  fmt::format("{}: \"{}\" {}", attribute.empty() ? element.name() : attribute, text, why));
  };
  switch (type.kind) {
    case Kind::OBJECT:
    case Kind::COMPONENT: return SetReference(type, value, text, element, attribute);
    case Kind::LIST: return SetList(type, value, text, element, attribute);
    case Kind::OPTIONAL:
    case Kind::POINTER:
      // These hold at most one value, so the old one goes before the new one is appended.
      type.clear(value);
      return SetValue(*type.item(), type.append(value), text, element, attribute);
    case Kind::RESOURCE: {
      LogPlace place(file.Place(element, attribute));
      // Adds the general line only when nothing has been said yet, so that a cause already logged
      // isn't followed by a second message.
      if (!type.read(value, text) && !place.Spoken()) LogError("there is no {} \"{}\"", type.name, text);
      return;
    }
    case Kind::MAP:
    case Kind::RECORD: return wrong("is no record; write it as an element");
    default:
      if (!type.read(value, text)) wrong(fmt::format("is no {}", type.name));
  }
}

// Items stand between spaces, or between commas where they hold spaces themselves.
void TemplateLoader::SetList(const ValueType& type, void* value, std::string_view text,
                             pugi::xml_node element, std::string_view attribute) {
  // Clearing comes first, so an empty text leaves an empty list.
  type.clear(value);
  // "1 2" in a list of points is two items, (1, 1) and (2, 2). "1 2, 3 4" is also two, (1, 2) and
  // (3, 4), and "1 2," is the single point (1, 2).
  char separator = text.find(',') != text.npos ? ',' : ' ';
  for (std::size_t at = 0; at <= text.size();) {
    std::size_t end = std::min(text.find(separator, at), text.size());
    auto item = text.substr(at, end - at);
    at = end + 1;
    while (item.starts_with(' ')) item.remove_prefix(1);
    while (item.ends_with(' ')) item.remove_suffix(1);
    // Empty items are dropped, so repeated spaces or a comma at the end add nothing.
    if (!item.empty()) SetValue(*type.item(), type.append(value), item, element, attribute);
  }
}

void TemplateLoader::SetReference(const ValueType& type, void* value, std::string_view text,
                                  pugi::xml_node element, std::string_view attribute) {
  // Cleared first: if the lookup fails the reference is null and not the old target. An empty text
  // stops there and is no mistake.
  type.refer(value, nullptr);
  if (text.empty()) return;
  SceneObject* target;
  if (text[0] == '#') {
    // `names` is filled by Build, so in a record loaded without a tree a "#" reference finds
    // nothing and is reported.
    target = Find(text.substr(1), scope);
    if (!target) return file.Complain(element, attribute, fmt::format("there is no {}", text));
  } else {
    LogPlace place(file.Place(element, attribute));
    // The reference points to the shared template, not to a copy. When it is null the loader has
    // already logged why.
    target = LoadTemplate(text).Get();
    if (!target) return;
  }
  if (type.kind == ValueType::Kind::OBJECT) {
    type.refer(value, target);
    return;
  }
  // `refer` returns false for a component of another type, so the first that fits is taken.
  for (auto& c : target->components)
    if (type.refer(value, c.get())) return;
  // Code that writes a text wants its label component.
  for (auto& companion : Companions())
    if (companion.added == type.name)
      for (auto& c : target->components)
        if (c->type->name == companion.of) {
          // Reached only when no component of the target fitted, so this doesn't add a second one.
          type.refer(value, target->AddComponent(*ComponentType::Find(companion.added)).Get());
          return;
        }
  file.Complain(element, attribute, fmt::format("{} has no {}", text, type.name));
}

// "Yes/Icon": an object of this file, then down into it. Among several of one name the nearest is meant:
// below the object that asks, else below its parent, and so on.
SceneObject* TemplateLoader::Find(std::string_view path, SceneObject* from) const {
  std::size_t slash = path.find('/');
  // The objects that bear the first part of the path as their name; from "Yes/Icon" that is "Yes".
  auto [first, last] = names.equal_range(std::string(path.substr(0, slash)));
  SceneObject* nearest = nullptr;
  // Each round takes `from` one level up and climbs from every candidate to see whether it passes
  // through there. A candidate equal to `from` counts too, so an object can name itself. Past the
  // root `from` is null and the search ends.
  for (; from && !nearest; from = from->parent)
    for (auto i = first; i != last && !nearest; ++i)
      for (SceneObject* o = i->second; o && !nearest; o = o->parent)
        if (o == from) nearest = i->second;
  if (!nearest || slash == path.npos) return nearest;
  // The rest of the path is followed from the nearest candidate alone. If that one has no "Icon"
  // the result is null, even when a farther "Yes" has one.
  return nearest->Find(path.substr(slash + 1)).Get();
}
