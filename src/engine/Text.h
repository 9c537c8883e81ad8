// Written text in any of the game's languages, in reading order. It breaks into lines inside its rectangle,
// shrinks to fit, and is drawn with a material: colours, outline, shadow.
#pragma once

#include "engine/Graphic.h"

// A typeface with the faces that stand in for scripts it lacks. Loaded by path: "Fonts/OpenSans-Bold".
class Font {
 public:
  virtual ~Font() = default;
  std::string name;
  static std::shared_ptr<const Font> Load(std::string_view path);
};
using FontRef = std::shared_ptr<const Font>;

// How letters are painted. Widths and offsets are shares of the letter size. Content file: <TextMaterial …/>
struct TextMaterial {
  std::string name;
  Color fill, fillBottom{1, 1, 1, 0};  // a visible second colour gives a run from top to bottom
  Color outline{0, 0, 0, 0};
  float outlineWidth = 0;
  Color shadow{0, 0, 0, 0};
  Vec2 shadowOffset;
  static std::shared_ptr<const TextMaterial> Load(std::string_view path);  // "Materials/Title"
  void Bind(Fields& f);
};
using MaterialRef = std::shared_ptr<const TextMaterial>;

enum class AlignX { LEFT, CENTER, RIGHT };
enum class AlignY { TOP, MIDDLE, BOTTOM };

class Text : public Graphic {
 public:
  Text() { catchesTaps = false; }  // words let a finger through, unless they say otherwise

  // Markup: <b>…</b>, <color=#ff8800>…</color>, <color=red>…</color>, <link=ID>…</link>, <lt> for a "<".
  // A line break is "\n".
  std::string text;
  FontRef font;           // none: the default font
  MaterialRef material;   // none: plain fill; the tint multiplies it
  float fontSize = 0.5f;  // height of a line's letters in units
  bool autoSize = true;   // shrinks to fit, not below minSize
  float minSize = 0.2f;
  float lineSpacing = 0;  // added to a line's height, in hundredths of it: -30 … 0
  bool wrap = true;
  AlignX alignX = AlignX::CENTER;
  AlignY alignY = AlignY::MIDDLE;
  bool markup = true;

  // What a player wrote, made fit to stand inside markup: it shows letter for letter, whatever it holds.
  static std::string Literal(std::string_view written);

  std::string LinkAt(Vec2 world) const;  // the id of the link there, or empty
  int LineCount() const;
  int FirstCharacterOfLine(int line) const;  // index into the shown characters
  Vec2 PreferredSize() const;                // of the text in the rectangle's width
  bool Fits() const;                         // false when even minSize is too large
  float ShownSize() const;                   // the font size after shrinking
  bool ReadsFromTheRight() const;            // its first letter belongs to such a script

  void Draw(Painter& painter) override;
  void Bind(Fields& f) override;

 private:
  friend class TextEngine;
  mutable std::shared_ptr<struct TextShape> shape;  // worked out again when anything above has changed
};
