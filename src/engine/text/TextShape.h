// A text worked out: its letters, styles, lines and the places of its glyphs. Kept by the label until its
// text, font, size or room changes.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/text/Typeface.h"

struct TextStyle {
  bool bold = false;
  std::optional<Color> color;
  int link = -1;
  bool operator==(const TextStyle&) const = default;
};

// The text without its markup.
struct MarkedText {
  std::u32string letters;
  std::vector<TextStyle> styles{TextStyle()};
  std::vector<std::uint16_t> styleOf;  // of each letter
  std::vector<std::string> links;
  MarkedText(std::string_view text, bool markup);
  bool ReadsFromTheRight() const;
};

// What a shape is made from.
struct TextWish {
  std::string text;
  std::shared_ptr<const Typeface> font;
  float fontSize, minSize, lineSpacing;
  bool autoSize, wrap, markup;
  AlignX alignX;
  AlignY alignY;
  Vec2 room;
};

struct TextShape {
  struct Glyph {
    const Face* face;
    std::uint32_t index;
    Vec2 at;  // the pen, in units from the middle of the room
    std::uint16_t style;
    std::uint16_t line;
  };
  struct Line {
    int first, last;  // letters, the one after the last
    float width = 0, baseline = 0;
  };

  explicit TextShape(TextWish wish);
  std::string LinkAt(Vec2 fromMiddle) const;

  TextWish wish;
  MarkedText marked;
  std::vector<Line> lines;
  std::vector<Glyph> glyphs;
  float size = 0;  // of the letters, after shrinking
  bool fits = true;
  Vec2 preferred;
  bool defaultFont = false;

  // ---- Painted for one scale and material.
  struct Piece {
    Area place;  // pixels from the middle of the room
    Area uv;
    std::shared_ptr<const Texture> sheet;
    std::uint16_t style, line;
  };
  std::vector<Piece> shadows, outlines, fills;
  std::vector<Painted> shadowPictures;  // a line each; the next text of the same label paints over them
  Area covered;                         // pixels
  float scale = 0;                      // pixels a unit they were painted for
  int generation = 0;
  MaterialRef material;
  Vec2 lastMiddle;      // of the latest drawing, in pixels
  float lastScale = 0;  // of the latest drawing, and for how many it has been the same
  int steady = 0;
  int resting = 100;  // drawings in the same place; a new text stands

 private:
  struct Link {
    Area area;
    int link;
  };
  std::vector<Link> linkAreas;
  void Place(const std::vector<std::uint8_t>& levels, const std::vector<const Face*>& faces);
};
