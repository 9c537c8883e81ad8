// Fonts as the text engine uses them: faces in the order in which they are asked for a letter, and the sheets
// of letters painted at the size they are shown.
//
//   <FontFaces>  <face file="Latin.ttf" round="0.02"/>  <face file="Arabic.ttf" size="1.1"/>  </FontFaces>
//   <FontFaces like="Fonts/OpenSans-Bold" first="Korean.ttf"/>
#pragma once

#include <map>
#include <memory>
#include <unordered_map>
#include <vector>

#include "engine/Text.h"
#include "engine/drawing/Texture.h"

struct FT_FaceRec_;
struct hb_font_t;

struct FontFace {
  std::string file;
  float round = 0;    // letters grow by this share of their size, with round corners
  float size = 1;     // beside the other faces
  float spacing = 0;  // added to each letter's width
  float height = 1;   // that its letters need where lines follow each other, as a share of their size
  void Bind(Fields& f);
};
struct FontFaces {
  std::string like;   // another font,
  std::string first;  // with this of its faces asked first
  std::vector<FontFace> face;
  void Bind(Fields& f);
};

class Face {
 public:
  Face(std::shared_ptr<void> library, const std::string& file, const FontFace& settings);
  ~Face();
  bool Good() const { return hb; }
  std::uint32_t GlyphOf(char32_t letter) const;  // 0: it has none

  const FontFace settings;
  FT_FaceRec_* Outlines() const;  // read when a letter is first painted; none if that fails
  hb_font_t* hb = nullptr;
  float em = 1;  // font units

 private:
  std::shared_ptr<void> library;
  std::string file;
  mutable FT_FaceRec_* outlines = nullptr;
};

class Typeface final : public Font {
 public:
  std::vector<std::shared_ptr<const Face>> faces;
  float capitals = 0.7f;  // their height, as a share of the letter size
  const Face& FaceFor(char32_t letter, const Face* previous) const;
};

// A letter, or what lies behind a line of them, on a sheet.
struct Painted {
  std::shared_ptr<Texture> sheet;
  Area uv;
  int left = 0, top = 0;  // of the picture, from the pen; y grows upwards
  int width = 0, height = 0;
  int x = 0, y = 0;  // on the sheet
};

class Letters {
 public:
  static Letters& Get();  // of the running engine
  Letters();

  std::shared_ptr<const Typeface> FontAt(std::string_view path);
  MaterialRef MaterialAt(std::string_view path);

  // `outline` widens the letter on all sides, in 64ths of a pixel; `shift` moves it to the right, in quarters
  // of one.
  const Painted& Paint(const Face& face, std::uint32_t glyph, int pixels, bool bold, int outline, int shift);
  // A picture of its own, from coverage 0 … 255; its corner is at left, top.
  Painted Keep(const std::vector<std::uint8_t>& coverage, int width, int height);
  void Repaint(const Painted& kept, const std::vector<std::uint8_t>& coverage);  // of the same size
  // Sheets start anew when they are full; who holds older pictures asks for them again.
  int Generation() const { return generation; }
  void LetGo();  // between two frames: of the letters that earlier screens have piled up

 private:
  struct Key {
    const Face* face;
    std::uint32_t glyph;
    int pixels, outline, shift;
    bool bold;
    bool operator==(const Key&) const = default;
  };
  struct KeyHash {
    std::size_t operator()(const Key& k) const {
      std::size_t h = std::hash<const void*>()(k.face);
      for (std::size_t v : {std::size_t(k.glyph), std::size_t(k.pixels), std::size_t(k.outline),
                            std::size_t(k.shift), std::size_t(k.bold)})
        h = h * 1000003 + v;
      return h;
    }
  };
  struct Sheet {
    std::shared_ptr<Texture> texture;
    int x = 0, y = 0, row = 0;
  };
  void StartAnew();

  std::shared_ptr<void> library;
  std::map<std::string, std::shared_ptr<const Typeface>, std::less<>> fonts;
  std::map<std::string, std::shared_ptr<const Face>, std::less<>> faces;
  std::map<std::string, MaterialRef, std::less<>> materials;
  std::unordered_map<Key, Painted, KeyHash> painted;
  std::vector<Sheet> sheets;
  std::vector<std::weak_ptr<Texture>> retired;  // labels out of sight may still hold them
  int generation = 1;
};
