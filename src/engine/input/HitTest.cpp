// What lies under a point of the screen, for Input.h.
#include "engine/Engine.h"
#include "engine/Graphic.h"
#include "engine/Input.h"
#include "engine/objects/World.h"

// Looks under a finger: against the drawing order, past what groups and clips keep from being hit.
class HitTest {
 public:
  explicit HitTest(Vec2 world) : world(world) {}
  std::vector<Input::Hit> hits;

  void Look(SceneObject& o, bool row = false, bool shut = false) {
    if (!o.activeInTree || (row && OutOfReach(o))) return;
    Graphic* graphic = nullptr;
    bool list = false;
    for (auto& c : o.components) {
      if (!c->enabled) continue;
      if (c->role == Component::Role::LIST) {
        list = true;
      } else if (c->role == Component::Role::GROUP) {
        auto& group = static_cast<CanvasGroup&>(*c);
        if (!group.visible) return;
        shut = !group.taps || (shut && !group.ignoreParents);
      } else if (c->role == Component::Role::CLIP) {
        if (!o.LocalArea().Contains(o.WorldToLocal(world))) return;
      } else if (c->role == Component::Role::GRAPHIC) {
        auto& g = static_cast<Graphic&>(*c);
        if (!graphic && g.catchesTaps) graphic = &g;
      }
    }
    for (std::size_t i = o.children.size(); i-- > 0;) Look(*o.children[i], list, shut);
    if (graphic && !shut && graphic->Hit(world)) hits.push_back({Ref<SceneObject>(o)});
  }

 private:
  // As drawing passes over the rows of a list that lie out of sight, with what may stick out of them.
  bool OutOfReach(const SceneObject& row) const {
    Area area = row.LocalArea();
    Vec2 way = row.WorldToLocal(world) - area.Center(), size = area.Size();
    return std::abs(way.x) > size.x || std::abs(way.y) > size.y;
  }

  Vec2 world;
};

std::vector<Input::Hit> Input::RaycastAll(Vec2 world) {
  HitTest test(world);
  auto& roots = Engine::Get().TheWorld().roots;
  for (std::size_t i = roots.size(); i-- > 0;) test.Look(*roots[i]);
  return std::move(test.hits);
}
