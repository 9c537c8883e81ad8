#include "engine/Text.h"

#include "engine/drawing/Painter.h"
#include "engine/text/TextShape.h"

static const Register<Text> type;

void Text::Bind(Fields& f) {
  Graphic::Bind(f);
  f("text", text)("font", font)("material", material)("fontSize", fontSize)("autoSize", autoSize)("minSize",
                                                                                                  minSize);
  f("lineSpacing", lineSpacing)("wrap", wrap)("alignX", alignX)("alignY", alignY)("markup", markup);
}

// Works it out anew when something it was made from has changed.
class TextEngine {
 public:
  static TextShape& ShapeOf(const Text& t, Vec2 room) {
    if (t.shape) {
      auto& w = t.shape->wish;
      bool same = w.room == room && (t.font ? t.font == w.font : t.shape->defaultFont) &&
                  w.fontSize == t.fontSize && w.minSize == t.minSize && w.lineSpacing == t.lineSpacing &&
                  w.autoSize == t.autoSize && w.wrap == t.wrap && w.markup == t.markup &&
                  w.alignX == t.alignX && w.alignY == t.alignY && w.text == t.text;
      if (same) return *t.shape;
    }
    auto font = std::static_pointer_cast<const Typeface>(t.font ? t.font : Font::Load({}));
    int generation = t.shape ? t.shape->generation : 0;
    auto spare = t.shape ? std::move(t.shape->shadowPictures) : std::vector<Painted>();
    t.shape = std::make_shared<TextShape>(TextWish{t.text, font, t.fontSize, t.minSize, t.lineSpacing,
                                                   t.autoSize, t.wrap, t.markup, t.alignX, t.alignY, room});
    t.shape->defaultFont = !t.font;
    t.shape->shadowPictures = std::move(spare);
    t.shape->generation = generation;
    return *t.shape;
  }
  static TextShape& ShapeOf(const Text& t) { return ShapeOf(t, t.Owner()->ActualSize()); }
};

std::string Text::LinkAt(Vec2 world) const {
  return TextEngine::ShapeOf(*this).LinkAt(Owner()->WorldToLocal(world) - Owner()->LocalArea().Center());
}
int Text::LineCount() const { return int(TextEngine::ShapeOf(*this).lines.size()); }
int Text::FirstCharacterOfLine(int line) const {
  auto& lines = TextEngine::ShapeOf(*this).lines;
  return line >= 0 && line < int(lines.size()) ? lines[std::size_t(line)].first : 0;
}
Vec2 Text::PreferredSize() const { return TextEngine::ShapeOf(*this).preferred; }
bool Text::Fits() const { return TextEngine::ShapeOf(*this).fits; }
float Text::ShownSize() const { return TextEngine::ShapeOf(*this).size; }
bool Text::ReadsFromTheRight() const { return TextEngine::ShapeOf(*this).marked.ReadsFromTheRight(); }

namespace {
constexpr int LargestLetters = 256;  // pixels; larger ones are enlarged pictures
constexpr int SmallLetters = 40;
constexpr int SteadyFrames = 6;  // longer than idle life rests between two of its steps

// While a text grows or shrinks it is drawn from the letters it has; at rest they are painted at the size
// shown.
bool NeedsPaint(TextShape& s, float scale, const MaterialRef& material, bool still) {
  s.steady = scale == s.lastScale ? s.steady + 1 : 0;
  s.lastScale = scale;
  if (s.generation != Letters::Get().Generation() || s.material != material || s.scale == 0) return true;
  if (std::abs(scale - s.scale) < 0.004f * scale) return false;
  return still || s.steady >= SteadyFrames || scale > s.scale * 1.6f;
}

// One soft picture of all letters of a line, so that overlaps of their shadows don't show.
void PaintShadow(TextShape& s, const std::vector<TextShape::Piece>& from,
                 const std::vector<Painted>& pictures, Vec2 offset) {
  auto& letters = Letters::Get();
  for (std::size_t i = 0, line = 0; i < from.size(); line++) {
    std::size_t end = i;
    Area all = from[i].place;
    for (; end < from.size() && from[end].line == from[i].line; end++) {
      auto& p = from[end].place;
      all = {{std::min(all.min.x, p.min.x), std::min(all.min.y, p.min.y)},
             {std::max(all.max.x, p.max.x), std::max(all.max.y, p.max.y)}};
    }
    // Half the resolution, with room for the soft edge and for a somewhat longer text.
    int width = (int(all.Size().x) / 2 + 3 + 15) & ~15, height = (int(all.Size().y) / 2 + 3 + 7) & ~7;
    bool again = line < s.shadowPictures.size() && s.shadowPictures[line].width >= width &&
                 s.shadowPictures[line].height >= height;
    if (again) width = s.shadowPictures[line].width, height = s.shadowPictures[line].height;

    std::vector<std::uint8_t> full(std::size_t(width) * std::size_t(height) * 4);
    std::size_t row = std::size_t(width) * 2;
    for (; i < end; i++) {
      const Painted& p = pictures[i];
      int left = int(from[i].place.min.x - all.min.x) + 2, top = int(all.max.y - from[i].place.max.y) + 2;
      for (int y = 0; y < p.height; y++) {
        std::uint8_t* to = &full[std::size_t(top + y) * row + std::size_t(left)];
        for (int x = 0; x < p.width; x++) to[x] = std::max(to[x], p.sheet->AlphaAt(p.x + x, p.y + y));
      }
    }
    std::vector<std::uint8_t> half(full.size() / 4);
    for (std::size_t y = 0, to = 0; y < std::size_t(height); y++)
      for (std::size_t x = 0; x < std::size_t(width); x++, to++) {
        const std::uint8_t* four = &full[y * 2 * row + x * 2];
        half[to] = std::uint8_t((four[0] + four[1] + four[row] + four[row + 1]) / 4);
      }
    if (again) {
      letters.Repaint(s.shadowPictures[line], half);
    } else {
      s.shadowPictures.resize(std::max(s.shadowPictures.size(), line + 1));
      s.shadowPictures[line] = letters.Keep(half, width, height);
    }
    const Painted& kept = s.shadowPictures[line];
    if (!kept.sheet) continue;
    Vec2 corner = Vec2(all.min.x - 2, all.max.y + 2) + offset;
    s.shadows.push_back({{{corner.x, corner.y - float(height * 2)}, {corner.x + float(width * 2), corner.y}},
                         kept.uv,
                         kept.sheet,
                         0,
                         from[end - 1].line});
  }
}

void Paint(TextShape& s, float scale, const MaterialRef& material) {
  static const TextMaterial plain;
  const TextMaterial& m = material ? *material : plain;
  auto& letters = Letters::Get();
  for (int attempt = 0; attempt < 2; attempt++) {  // again when the sheets started anew on the way
    if (s.generation != letters.Generation()) s.shadowPictures.clear();
    s.generation = letters.Generation();
    s.material = material;
    s.scale = std::min(scale, float(LargestLetters) / s.size);
    s.shadows.clear();
    s.outlines.clear();
    s.fills.clear();
    float pixels = s.size * s.scale;
    int outline = m.outline.a > 0 ? int(std::lround(m.outlineWidth * pixels * 64)) : 0;
    std::vector<Painted> pictures;
    auto add = [&](std::vector<TextShape::Piece>& pieces, const TextShape::Glyph& g, int wider) {
      int height = std::max(1, int(std::lround(pixels * g.face->settings.size)));
      // Small letters stand on quarters of a pixel, or their distances would look uneven.
      float across = std::clamp(g.at.x * s.scale, -1e6f, 1e6f);  // a line of any length
      int quarters = int(std::lround(across * 4));
      if (height >= SmallLetters) quarters = int(std::lround(across)) * 4;
      const Painted& p =
          letters.Paint(*g.face, g.index, height, s.marked.styles[g.style].bold, wider, quarters & 3);
      if (!p.sheet) return;
      Vec2 corner{float((quarters >> 2) + p.left), std::round(g.at.y * s.scale) + float(p.top)};
      pieces.push_back({{{corner.x, corner.y - float(p.height)}, {corner.x + float(p.width), corner.y}},
                        p.uv,
                        p.sheet,
                        g.style,
                        g.line});
      if (&pieces == (outline > 0 ? &s.outlines : &s.fills)) pictures.push_back(p);
    };
    for (auto& g : s.glyphs) {
      if (outline > 0) add(s.outlines, g, outline);
      add(s.fills, g, 0);
    }
    Vec2 offset = m.shadowOffset * pixels;
    if (m.shadow.a > 0)
      PaintShadow(s, outline > 0 ? s.outlines : s.fills, pictures,
                  {std::round(offset.x), std::round(offset.y)});
    if (s.generation == letters.Generation()) break;
  }
  s.covered = {{1e9f, 1e9f}, {-1e9f, -1e9f}};
  for (auto* pieces : {&s.shadows, &s.outlines, &s.fills})
    for (auto& p : *pieces)
      s.covered = {{std::min(s.covered.min.x, p.place.min.x), std::min(s.covered.min.y, p.place.min.y)},
                   {std::max(s.covered.max.x, p.place.max.x), std::max(s.covered.max.y, p.place.max.y)}};
}
}  // namespace

void Text::Draw(Painter& painter) {
  if (text.empty() || color.a <= 0) return;
  TextShape& s = TextEngine::ShapeOf(*this, painter.area.Size());
  Vec2 around = s.preferred * 0.5f + Vec2(fontSize, fontSize);  // it may stick out of its room
  if (!painter.Visible({painter.area.min - around, painter.area.max + around})) return;
  float scale = painter.PixelsPerUnit();
  if (s.glyphs.empty() || scale <= 0) return;
  const Vec2 middle = painter.plane(painter.area.Center());
  s.resting = s.lastScale == 0 || middle == s.lastMiddle ? s.resting + 1 : 0;
  s.lastMiddle = middle;
  // A text that grows out of nothing is painted as it will be at rest.
  if (NeedsPaint(s, scale, material, painter.still))
    Paint(s, painter.still || s.steady >= SteadyFrames ? scale : std::max(scale, painter.restScale),
          material);

  static const TextMaterial plain;
  const TextMaterial& m = material ? *material : plain;
  Affine plane = painter.plane;
  float k = 1 / s.scale;
  Affine pixels{plane.xx * k, plane.xy * k, plane.yx * k, plane.yy * k, middle};
  // Upright letters at rest stand on whole pixels; on the way they glide with what they are written on.
  const bool rests = painter.still || s.resting >= SteadyFrames;
  if (rests && pixels.Upright()) pixels.shift = {std::round(middle.x), std::round(middle.y)};
  painter.plane = pixels;

  auto draw = [&](const std::vector<TextShape::Piece>& pieces, auto&& inkOf) {
    const Texture* sheet = nullptr;
    for (auto& p : pieces) {
      if (p.sheet.get() != sheet) {
        if (!painter.Use(p.sheet, s.covered)) return;
        sheet = p.sheet.get();
      }
      auto [top, bottom] = inkOf(p);
      painter.Quad(pixels, p.place, p.uv, top, bottom);
    }
  };
  using Inks = std::pair<Painter::Ink, Painter::Ink>;
  auto flat = [&](Color c) {
    auto ink = painter.Mix(c.WithAlpha(c.a * color.a), additive);
    return [ink](auto&) { return Inks(ink, ink); };
  };
  draw(s.shadows, flat(m.shadow));
  draw(s.outlines, flat(m.outline));
  Color top = m.fill * color, bottom = (m.fillBottom.a > 0 ? m.fillBottom : m.fill) * color;
  auto fillInk = painter.Mix(top, additive);
  bool run = m.fillBottom.a > 0;
  float capitals = s.wish.font ? s.wish.font->capitals * s.size * s.scale : 1;
  draw(s.fills, [&](const TextShape::Piece& p) {
    if (auto& own = s.marked.styles[p.style].color) {
      auto ink = painter.Mix(own->WithAlpha(own->a * color.a), additive);
      return Inks(ink, ink);
    }
    if (!run) return Inks(fillInk, fillInk);
    // From the top of the capitals to the foot of the line.
    float foot = s.lines[p.line].baseline * s.scale;
    auto at = [&](float y) {
      return painter.Mix(Lerp(bottom, top, Clamp01((y - foot) / capitals)), additive);
    };
    return Inks(at(p.place.max.y), at(p.place.min.y));
  });
}

std::string Text::Literal(std::string_view written) {
  std::string literal;
  for (char c : written) literal += c == '<' ? std::string_view("<lt>") : std::string_view(&c, 1);
  return literal;
}
