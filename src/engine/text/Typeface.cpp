/*
 * Loads fonts, faces and text materials by path and paints letters into shared texture sheets,
 * with HarfBuzz finding the glyphs and FreeType drawing their outlines. FaceFor and GlyphOf turn a
 * letter into a face and an index; Paint renders that pair once and lets Keep find room for it on
 * the newest sheet. When the last allowed sheet is full, StartAnew forgets the pictures and raises
 * the generation, which tells holders of old ones to ask again. LetGo discards retired sheets, so
 * it must wait until no frame is using them.
 */
#include "engine/text/Typeface.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_STROKER_H
#include <hb-ot.h>

#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/Resources.h"

namespace {
// In pixels, but for MostSheets. Gap stays free between neighbours and along the edges, so the
// largest picture is 1022 by 510.
constexpr int SheetWidth = 1024, SheetHeight = 512, MostSheets = 12, Gap = 1;
// A share of the letter size, added to the face's own rounding: at 50 pixels a bold letter grows
// by one pixel on each side.
constexpr float BoldGrowth = 0.02f;
constexpr std::string_view DefaultFont = "Fonts/OpenSans-Bold";

FT_Library LibraryOf(const std::shared_ptr<void>& library) { return static_cast<FT_Library>(library.get()); }
}  // namespace

void FontFace::Bind(Fields& f) {
  f("file", file)("round", round)("size", size)("spacing", spacing)("height", height);
}
void FontFaces::Bind(Fields& f) { f("like", like)("first", first)("face", face); }

// ---- Faces

Face::Face(std::shared_ptr<void> l, const std::string& path, const FontFace& settings)
    : settings(settings), library(std::move(l)), file(path) {
  // The font holds its own reference to the face, and the face one to the bytes, so both can be
  // let go here. A missing or unreadable file gives a face without glyphs; hb then stays null and
  // Good() is false.
  hb_blob_t* bytes = hb_blob_create_from_file(file.c_str());
  hb_face_t* face = hb_face_create(bytes, 0);
  if (hb_face_get_glyph_count(face) > 0) hb = hb_font_create(face);
  em = float(hb_face_get_upem(face));
  hb_face_destroy(face);
  hb_blob_destroy(bytes);
}

// FreeType's face must go before its library. The body runs before the shared library pointer is
// released, so the order holds even for the last face.
Face::~Face() {
  if (hb) hb_font_destroy(hb);
  if (outlines) FT_Done_Face(outlines);
}

FT_FaceRec_* Face::Outlines() const {
  if (!outlines && FT_New_Face(LibraryOf(library), file.c_str(), 0, &outlines) != 0) outlines = nullptr;
  return outlines;
}

// Needs hb, so ask only faces that are Good(); FontAt keeps no others.
std::uint32_t Face::GlyphOf(char32_t letter) const {
  hb_codepoint_t glyph = 0;
  return hb_font_get_nominal_glyph(hb, letter, &glyph) ? glyph : 0;
}

const Face& Typeface::FaceFor(char32_t c, const Face* previous) const {
  // Spaces and marks stay with the word they stand in.
  bool joins =
      c <= ' ' || (c >= 0x300 && c < 0x370) || (c >= 0x2000 && c <= 0x200f) || (c >= 0xfe00 && c <= 0xfe0f);
  // A mark stays with the previous face even if that has no glyph for it, since a change of face
  // would part it from its letter. A plain space stays only if the face has one.
  if (joins && previous && (previous->GlyphOf(c) || c != ' ')) return *previous;
  for (auto& face : faces)
    if (face->GlyphOf(c)) return *face;
  // No face has the letter. The list must not be empty here; FontAt gives out no font without
  // faces.
  return previous ? *previous : *faces.front();
}

// ---- Loading

Letters& Letters::Get() { return Engine::Get().Part<Letters>(); }

Letters::Letters() {
  FT_Library made = nullptr;
  if (FT_Init_FreeType(&made) != 0) throw std::runtime_error("the font library does not start");
  library = std::shared_ptr<void>(made, [](void* l) { FT_Done_FreeType(static_cast<FT_Library>(l)); });
}

std::shared_ptr<const Typeface> Letters::FontAt(std::string_view path) {
  // A font that failed is known too, as null, and is not read again.
  if (auto known = fonts.find(path); known != fonts.end()) return known->second;
  fonts[std::string(path)];  // none while it is read, so that one like itself ends
  auto list = LoadRecord<FontFaces>(path);
  if (!list) return nullptr;
  if (!list->like.empty()) {
    auto other = FontAt(list->like);
    if (!other) return nullptr;
    // The copy shares the faces but has its own order, so the other font keeps its own.
    auto font = std::make_shared<Typeface>(*other);
    font->name = path;
    auto first = std::find_if(font->faces.begin(), font->faces.end(),
                              [&](auto& face) { return face->settings.file == list->first; });
    // Moves one face to the front and keeps the order of the rest: A B C D with C first becomes C
    // A B D.
    if (first != font->faces.end()) std::rotate(font->faces.begin(), first, first + 1);
    return fonts[std::string(path)] = font;
  }

  auto font = std::make_shared<Typeface>();
  font->name = path;
  for (auto& wanted : list->face) {
    // Fonts share a face only if file and settings all agree. Another size or rounding makes
    // another Face, and so other painted letters.
    std::string key =
        fmt::format("{} {} {} {} {}", wanted.file, wanted.round, wanted.size, wanted.spacing, wanted.height);
    auto& face = faces[key];
    if (!face) {
      auto made = std::make_shared<Face>(library, Resources::File("Fonts/" + wanted.file), wanted);
      if (!made->Good()) {
        LogError("{}: the face {} is missing or no font", path, wanted.file);
        continue;
      }
      face = made;
    }
    font->faces.push_back(face);
  }
  if (font->faces.empty()) {
    LogError("{} has no face", path);
    return nullptr;
  }
  hb_glyph_extents_t extents;
  const Face& first = *font->faces.front();
  // HarfBuzz gives heights downwards as negative numbers, hence the absolute value. An H of 1434
  // units in an em of 2048 gives 0.70 at size 1; without an H the default stays.
  if (hb_font_get_glyph_extents(first.hb, first.GlyphOf('H'), &extents) && extents.height != 0)
    font->capitals = std::abs(float(extents.height)) / first.em * first.settings.size;
  return fonts[std::string(path)] = font;
}

MaterialRef Letters::MaterialAt(std::string_view path) {
  if (auto known = materials.find(path); known != materials.end()) return known->second;
  auto read = LoadRecord<TextMaterial>(path);
  if (read) {
    auto named = std::make_shared<TextMaterial>(*read);
    named->name = path;
    read = named;
  }
  // A material that can't be read is remembered as null.
  return materials[std::string(path)] = read;
}

FontRef Font::Load(std::string_view path) { return Letters::Get().FontAt(path.empty() ? DefaultFont : path); }

MaterialRef TextMaterial::Load(std::string_view path) { return Letters::Get().MaterialAt(path); }

void TextMaterial::Bind(Fields& f) {
  f("fill", fill)("fillBottom", fillBottom)("outline", outline)("outlineWidth", outlineWidth);
  f("shadow", shadow)("shadowOffset", shadowOffset);
}

// ---- Painting

const Painted& Letters::Paint(const Face& face, std::uint32_t index, int pixels, bool bold, int outline,
                              int shift) {
  // The face's address can serve as a key because the faces map keeps each face alive.
  Key key{&face, index, pixels, outline, shift, bold};
  if (auto known = painted.find(key); known != painted.end()) return known->second;

  std::vector<std::uint8_t> coverage;
  int left = 0, top = 0, width = 0, height = 0;
  FT_Glyph glyph = nullptr;
  FT_Face font = face.Outlines();
  if (font && FT_Set_Pixel_Sizes(font, 0, FT_UInt(pixels)) == 0 &&
      FT_Load_Glyph(font, index, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) == 0 &&
      FT_Get_Glyph(font->glyph, &glyph) == 0) {
    // FreeType counts in 64ths of a pixel. With round 0.02 and bold at 50 pixels this is 0.04 * 50
    // * 64 = 128, two pixels on each side; the outline is added on top.
    float growth = (face.settings.round + (bold ? BoldGrowth : 0)) * float(pixels) * 64;
    FT_Fixed radius = FT_Fixed(std::lround(growth)) + outline;
    FT_Stroker stroker;
    if (radius > 0 && FT_Stroker_New(LibraryOf(library), &stroker) == 0) {
      FT_Stroker_Set(stroker, radius, FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
      // Replaces the glyph by its outer border, which is the filled letter made wider, not a
      // hollow line.
      FT_Glyph_StrokeBorder(&glyph, stroker, false, true);
      FT_Stroker_Done(stroker);
    }
    // A quarter of a pixel is 16 64ths.
    FT_Vector origin{shift * 16, 0};
    if (FT_Glyph_To_Bitmap(&glyph, FT_RENDER_MODE_NORMAL, &origin, true) == 0) {
      auto* bitmap = reinterpret_cast<FT_BitmapGlyph>(glyph);
      left = bitmap->left, top = bitmap->top;
      width = int(bitmap->bitmap.width), height = int(bitmap->bitmap.rows);
      for (int y = 0; y < height; y++) {
        // Rows may be longer in memory than the picture is wide, so they are copied one by one.
        const std::uint8_t* row = bitmap->bitmap.buffer + std::ptrdiff_t(y) * bitmap->bitmap.pitch;
        coverage.insert(coverage.end(), row, row + width);
      }
    }
    FT_Done_Glyph(glyph);
  }
  Painted p = Keep(coverage, width, height);
  p.left = left;
  p.top = top;
  // Stored after Keep, which may have emptied the map. Blank letters are stored as well, without a
  // sheet. The reference holds until the next StartAnew, which a later Paint can cause.
  return painted[key] = p;
}

Painted Letters::Keep(const std::vector<std::uint8_t>& coverage, int width, int height) {
  Painted p;
  if (width <= 0 || height <= 0 || width > SheetWidth - 2 * Gap || height > SheetHeight - 2 * Gap) return p;
  auto fits = [&](Sheet& s) {
    // Starts a new row below the tallest picture of this one. At x = 950 a width of 100 would end
    // at 1051 with its gap, past 1024.
    if (s.x + width + Gap > SheetWidth) s.x = Gap, s.y += s.row + Gap, s.row = 0;
    return s.y + height + Gap <= SheetHeight;
  };
  if (sheets.empty() || !fits(sheets.back())) {
    if (sheets.size() == MostSheets) StartAnew();
    sheets.push_back({std::make_shared<Texture>(SheetWidth, SheetHeight), Gap, Gap, 0});
  }
  // Taken only now, as fits may have moved the place and push_back may have moved the sheets.
  Sheet& s = sheets.back();
  p.sheet = s.texture;
  p.width = width, p.height = height, p.x = s.x, p.y = s.y;
  Repaint(p, coverage);
  p.uv = s.texture->Uv({{float(s.x), float(s.y)}, {float(s.x + width), float(s.y + height)}});
  s.x += width + Gap;
  s.row = std::max(s.row, height);
  return p;
}

void Letters::Repaint(const Painted& p, const std::vector<std::uint8_t>& coverage) {
  p.sheet->Write(p.x, p.y, p.width, p.height, coverage.data());
}

// What is on the screen is painted again at its next drawing; this frame still shows the old sheets.
void Letters::StartAnew() {
  // Held weakly, so a sheet goes by itself once its last user drops it.
  for (auto& sheet : sheets) retired.push_back(sheet.texture);
  sheets.clear();
  painted.clear();
  generation++;
}

void Letters::LetGo() {
  // A single sheet is kept with its letters, which saves painting them again.
  if (sheets.size() > 1) StartAnew();
  for (auto& sheet : std::exchange(retired, {}))
    if (auto held = sheet.lock()) held->Discard();
}
