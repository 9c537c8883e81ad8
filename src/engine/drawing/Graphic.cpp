#include "engine/Graphic.h"

#include "engine/drawing/Painter.h"

static const Register<Image> image;
static const Register<TapArea> tapArea;
static const Register<CanvasGroup> canvasGroup;
static const Register<ClipArea> clipArea;

bool Graphic::Hit(Vec2 world) const {
  Affine plane = Owner()->ToWorld();
  return plane.xx * plane.yy != plane.yx * plane.xy && Owner()->LocalArea().Contains(plane.Inverse()(world));
}

void Graphic::Bind(Fields& f) { f("color", color)("catchesTaps", catchesTaps)("additive", additive); }

void Image::Bind(Fields& f) {
  Graphic::Bind(f);
  f("sprite", sprite)("overrideSprite", overrideSprite)("mode", mode)("fillFrom", fillFrom)("fill", fill);
  f("fillCenter", fillCenter)("keepAspect", keepAspect);
}

void CanvasGroup::Bind(Fields& f) {
  f("alpha", alpha)("taps", taps)("ignoreParents", ignoreParents)("visible", visible);
}

namespace {
float* Opacity(SceneObject& o) {
  if (auto group = o.Get<CanvasGroup>()) return &group->alpha;
  if (auto graphic = o.Get<Graphic>()) return &graphic->color.a;
  return nullptr;
}
}  // namespace

float OpacityOf(SceneObject& o) {
  float* alpha = Opacity(o);
  return alpha ? *alpha : 1;
}

void SetOpacity(SceneObject& o, float value) {
  if (float* alpha = Opacity(o)) *alpha = value;
}

namespace {
constexpr float MostTiles = 64;  // in a row or column
constexpr int MirrorImages = 3;  // on each side

// Where a sliced picture is cut along one axis; the margins shrink together when there is no room for them.
struct Cuts {
  float place[4], share[4];
  Cuts(float from, float to, float before, float after, float whole) {
    float room = to - from, margins = before + after;
    float k = margins > room && margins > 0 ? std::max(room, 0.0f) / margins : 1;
    place[0] = from, place[1] = from + before * k, place[2] = to - after * k, place[3] = to;
    share[0] = 0, share[1] = whole > 0 ? before / whole : 0, share[2] = whole > 0 ? 1 - after / whole : 1,
    share[3] = 1;
  }
};

// A part of texture coordinates; 0 0 is the lower left.
Area Part(const Area& uv, Vec2 min, Vec2 max) {
  return {{Lerp(uv.min.x, uv.max.x, min.x), Lerp(uv.max.y, uv.min.y, max.y)},
          {Lerp(uv.min.x, uv.max.x, max.x), Lerp(uv.max.y, uv.min.y, min.y)}};
}

void DrawSliced(Painter& painter, const Sprite& s, const Area& uv, const Area& a, bool fillCenter,
                Painter::Ink ink) {
  Cuts x(a.min.x, a.max.x, s.left, s.right, s.size.x), y(a.min.y, a.max.y, s.bottom, s.top, s.size.y);
  for (int row = 0; row < 3; row++)
    for (int column = 0; column < 3; column++) {
      if (row == 1 && column == 1 && !fillCenter) continue;
      Area place{{x.place[column], y.place[row]}, {x.place[column + 1], y.place[row + 1]}};
      if (place.Empty()) continue;
      painter.Quad(place, Part(uv, {x.share[column], y.share[row]}, {x.share[column + 1], y.share[row + 1]}),
                   ink);
    }
}

void DrawTiled(Painter& painter, const Sprite& s, const Area& uv, const Area& a, Painter::Ink ink) {
  Vec2 all = a.Size(), tile{std::max(s.size.x, all.x / MostTiles), std::max(s.size.y, all.y / MostTiles)};
  if (!(all.x > 0 && all.y > 0 && tile.x > 0 && tile.y > 0)) return;
  int columns = int(std::ceil(all.x / tile.x - 0.001f)), rows = int(std::ceil(all.y / tile.y - 0.001f));
  // Neighbours get the very same edge, so that no line shows between them.
  for (int row = 0; row < rows; row++)
    for (int column = 0; column < columns; column++) {
      Vec2 min{a.min.x + float(column) * tile.x, a.min.y + float(row) * tile.y};
      Vec2 max{std::min(a.min.x + float(column + 1) * tile.x, a.max.x),
               std::min(a.min.y + float(row + 1) * tile.y, a.max.y)};
      painter.Quad({min, max}, Part(uv, {0, 0}, (max - min) / tile), ink);
    }
}

void DrawMirrored(Painter& painter, const Area& uv, const Area& a, Painter::Ink ink) {
  auto edge = [&](int i) { return a.min.x + float(i) * a.Size().x; };  // neighbours share it
  for (int i = -MirrorImages; i <= MirrorImages; i++) {
    const Area place{{edge(i), a.min.y}, {edge(i + 1), a.max.y}};
    if (painter.Visible(place)) painter.Quad(place, i % 2 ? Part(uv, {1, 0}, {0, 1}) : uv, ink);
  }
}

// A wedge from the middle, starting at the top.
void DrawWedge(Painter& painter, const Area& uv, const Area& a, float fill, bool clockwise,
               Painter::Ink ink) {
  auto edge = [&](float turn) {  // where the ray at this share of a full turn meets the border
    float side = clockwise ? 1.0f : -1.0f, x = Sin(turn * 360) * side, y = Cos(turn * 360);
    float k = 0.5f / std::max(std::abs(x), std::abs(y));
    return Vec2(0.5f + x * k, 0.5f + y * k);
  };
  const float corners[] = {0, 0.125f, 0.375f, 0.625f, 0.875f, 1};
  for (int i = 0; i < 5 && corners[i] < fill; i++) {
    Vec2 wedge[] = {{0.5f, 0.5f}, edge(corners[i]), edge(std::min(fill, corners[i + 1]))};
    painter.Piece(wedge, a, uv, ink);
  }
}

void DrawFilled(Painter& painter, const Area& uv, const Area& a, float fill, FillFrom from,
                Painter::Ink ink) {
  fill = Clamp01(fill);
  if (fill == 0) return;
  Vec2 min{0, 0}, max{1, 1};
  switch (from) {
    case FillFrom::LEFT: max.x = fill; break;
    case FillFrom::RIGHT: min.x = 1 - fill; break;
    case FillFrom::BOTTOM: max.y = fill; break;
    case FillFrom::TOP: min.y = 1 - fill; break;
    default: return DrawWedge(painter, uv, a, fill, from == FillFrom::CLOCKWISE, ink);
  }
  painter.Quad({a.min + a.Size() * min, a.min + a.Size() * max}, Part(uv, min, max), ink);
}
}  // namespace

void Image::Draw(Painter& painter) {
  const Sprite* s = overrideSprite ? overrideSprite.get() : sprite.get();
  Area area = painter.area;
  if (s && keepAspect && s->size.x > 0 && s->size.y > 0) {
    Vec2 room = area.Size();
    Vec2 size = s->size * std::min(room.x / s->size.x, room.y / s->size.y);
    area = {area.Center() - size * 0.5f, area.Center() + size * 0.5f};
  }
  if (color.a <= 0) return;
  const Vec2 aside{mode == ImageMode::MIRRORED ? area.Size().x * MirrorImages : 0, 0};
  const auto found = painter.Use(s, {area.min - aside, area.max + aside});
  if (!found) return;
  const Area uv = *found;
  Painter::Ink ink = painter.Mix(color, additive);
  if (mode == ImageMode::FILLED) return DrawFilled(painter, uv, area, fill, fillFrom, ink);
  if (s && mode == ImageMode::SLICED) return DrawSliced(painter, *s, uv, area, fillCenter, ink);
  if (mode == ImageMode::MIRRORED) return DrawMirrored(painter, uv, area, ink);
  if (s && mode == ImageMode::TILED) return DrawTiled(painter, *s, uv, area, ink);
  painter.Quad(area, uv, ink);
}
