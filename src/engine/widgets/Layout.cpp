/*
 * Places the children of layout groups in rows, columns or grids during the engine's layout phase.
 * Groups enter a shared list when enabled; Run sweeps out dead and inactive ones, then rebuilds
 * those whose parent has no active group. Rebuild works from the inside out: nested groups first,
 * then it measures its own content, fits its size if asked, and sets the children's places from
 * what room is left.
 */
#include "engine/Layout.h"

#include "engine/Engine.h"

static const Register<LayoutGroup> layoutGroup;

namespace {
// All awake groups. One that stands in another is placed by that one's pass, first.
struct Groups {
  std::vector<Ref<LayoutGroup>> all;
  void Run() {
    std::erase_if(all, [](auto& g) { return !g || !g->ActiveAndEnabled(); });
    for (std::size_t i = 0; i < all.size(); i++) {
      auto parent = all[i]->Owner()->Parent();
      auto above = parent ? parent->Get<LayoutGroup>() : Ref<LayoutGroup>();
      // Only the direct parent counts: a group below a plain object starts a pass of its own.
      if (!above || !above->ActiveAndEnabled()) all[i]->Rebuild();
    }
  }
};

const EnginePart part([](Engine& engine) {
  engine.On(Engine::Phase::LAYOUT, "layout", [] { Engine::Get().Part<Groups>().Run(); });
});
}  // namespace

void LayoutGroup::Bind(Fields& f) {
  f("kind", kind)("spacing", spacing)("padding", padding)("align", align)("cell", cell)("columns", columns);
  f("fitSize", fitSize)("expand", expand);
}

// It may still stand there, when it was switched off and on within a frame.
void LayoutGroup::OnEnable() {
  auto& all = Engine::Get().Part<Groups>().all;
  if (std::find(all.begin(), all.end(), Ref(*this)) == all.end()) all.emplace_back(*this);
}

template <class F>
void LayoutGroup::EachChild(F&& visit) const {
  for (auto& child : Owner()->children)
    if (child->active) visit(*child);
}

int LayoutGroup::Count() const {
  int count = 0;
  EachChild([&](SceneObject&) { count++; });
  return count;
}

Vec2 LayoutGroup::CellSize() const {
  Vec2 size = cell;
  bool first = true;
  // The first active child fills in what cell leaves at zero, per axis: a cell of 0 by 40 and a
  // child of 64 by 32 give 64 by 40.
  EachChild([&](SceneObject& c) {
    if (!std::exchange(first, false)) return;
    Vec2 s = c.ActualSize();
    if (size.x <= 0) size.x = s.x;
    if (size.y <= 0) size.y = s.y;
  });
  return size;
}

int LayoutGroup::ColumnCount(Vec2 size) const {
  if (columns > 0) return columns;
  // One spacing is added because the last column has none after it: 320 wide with cells of 100 and
  // gaps of 10 gives 330 / 110 = 3. The small addition keeps rounding from losing a column.
  float room = Owner()->ActualSize().x - padding.min.x - padding.max.x + spacing.x, step = size.x + spacing.x;
  return step > 0 ? std::clamp(int(room / step + 0.001f), 1, 10000) : 1;
}

Vec2 LayoutGroup::ContentSize() const {
  Vec2 size;
  int count = 0;
  if (kind == LayoutKind::GRID) {
    Vec2 one = CellSize();
    // Rounds up: 7 children in 3 columns need (7 + 2) / 3 = 3 rows. Without children across is 0,
    // so the division is left out.
    int all = Count(), across = std::min(ColumnCount(one), all), down = all ? (all + across - 1) / across : 0;
    size = one * Vec2(float(across), float(down)) +
           spacing * Vec2(float(std::max(across - 1, 0)), float(std::max(down - 1, 0)));
  } else {
    EachChild([&](SceneObject& c) {
      Vec2 s = c.ActualSize();
      if (kind == LayoutKind::ROW)
        size = {size.x + s.x, std::max(size.y, s.y)};
      else
        size = {std::max(size.x, s.x), size.y + s.y};
      count++;
    });
    float gaps = float(std::max(count - 1, 0));
    if (kind == LayoutKind::ROW)
      size.x += gaps * spacing.x;
    else
      size.y += gaps * spacing.y;
  }
  return size + padding.min + padding.max;
}

void LayoutGroup::Rebuild() {
  auto owner = Owner();
  // Nested groups may change their size, which ContentSize reads below.
  EachChild([](SceneObject& c) {
    if (auto group = c.Get<LayoutGroup>(); group && group->Enabled()) group->Rebuild();
  });

  bool row = kind == LayoutKind::ROW, grid = kind == LayoutKind::GRID;
  Vec2 content = ContentSize(), own = owner->ActualSize();
  if (fitSize) {
    // What children fill, or the anchors span, is not theirs to decide.
    bool wide = owner->anchorMin.x != owner->anchorMax.x, high = owner->anchorMin.y != owner->anchorMax.y;
    // A grid that counts its columns from its width must keep that width, or its result would
    // change its own input.
    Vec2 fit{wide || (expand && !row && !grid) || (grid && columns <= 0) ? own.x : content.x,
             high || (expand && row) ? own.y : content.y};
    if (fit != own) owner->SetActualSize(own = fit);
  }
  // Negative when the content is larger than the owner; align then shares out the overhang.
  Vec2 free = own - content;
  Area inner = owner->LocalArea();
  inner = {inner.min + padding.min, inner.max - padding.max};

  auto place = [](SceneObject& c, Vec2 lowerLeft, Vec2 size) {
    c.SetLocalPosition(lowerLeft + size * c.pivot);
  };
  if (grid) {
    // Measured before the loop, which may resize the very child it is taken from.
    Vec2 one = CellSize();
    int across = std::min(ColumnCount(one), std::max(Count(), 1)), i = 0;
    Vec2 corner{inner.min.x + free.x * align.x, inner.max.y - free.y * (1 - align.y)};
    EachChild([&](SceneObject& c) {
      // Child 4 of a grid 3 across goes to row 1, column 1, both counted from 0; rows run
      // downwards.
      int row = i / across;
      Vec2 at{float(i % across), float(row)};
      i++;
      if (expand) c.SetActualSize(one);
      Vec2 size = c.ActualSize();
      Vec2 cellCorner{corner.x + at.x * (one.x + spacing.x), corner.y - at.y * (one.y + spacing.y) - one.y};
      place(c, cellCorner + (one - size) * 0.5f, size);
    });
    return;
  }
  float at = row ? inner.min.x + free.x * align.x : inner.max.y - free.y * (1 - align.y);
  EachChild([&](SceneObject& c) {
    Vec2 size = c.ActualSize(), room = inner.Size();
    if (expand) {
      // Stretches across the direction of the line only, so the content length measured above
      // still holds.
      Vec2 full = row ? Vec2(size.x, room.y) : Vec2(room.x, size.y);
      if (full != size) c.SetActualSize(size = full);
    }
    if (row) {
      place(c, {at, inner.min.y + (room.y - size.y) * align.y}, size);
      at += size.x + spacing.x;
    } else {
      // Goes down first, as place wants the lower corner: from 300, a child 40 high stands at 260,
      // and with a spacing of 10 the next starts at 250.
      at -= size.y;
      place(c, {inner.min.x + (room.x - size.x) * align.x, at}, size);
      at -= spacing.y;
    }
  });
}
