// What can be seen: images, and canvas groups and clips that act on all below them. Fields may be set at any
// time; everything is read afresh when it is drawn.
#pragma once

#include "engine/Component.h"
#include "engine/Sprite.h"

class Painter;

// Base of images and texts.
class Graphic : public Component {
 public:
  Graphic() { role = Role::GRAPHIC; }

  Color color;  // tint
  Color shade;  // a second tint for passing states, such as a button that can't be pressed; never copied
  bool catchesTaps = true;  // false: a finger reaches what is below
  bool additive = false;    // light that adds up

  virtual void Draw(Painter& painter) = 0;
  // Whether a world point hits it; the rectangle unless it knows better.
  virtual bool Hit(Vec2 world) const;
  void Bind(Fields& f) override;
};

// MIRRORED: a backdrop, which goes on beyond its left and right edge as its mirror image.
enum class ImageMode { SIMPLE, SLICED, TILED, FILLED, MIRRORED };
enum class FillFrom {
  LEFT,
  RIGHT,
  BOTTOM,
  TOP,
  CLOCKWISE,
  COUNTERCLOCKWISE
};  // the last two turn from the top

class Image : public Graphic {
 public:
  SpriteRef sprite;          // none: a plain area of the colour
  SpriteRef overrideSprite;  // shown instead while it is set
  ImageMode mode = ImageMode::SIMPLE;
  FillFrom fillFrom = FillFrom::LEFT;
  float fill = 1;           // the share shown of a FILLED image
  bool fillCenter = true;   // of a SLICED one
  bool keepAspect = false;  // fits the sprite into the rectangle

  void Draw(Painter& painter) override;
  void Bind(Fields& f) override;
};

// A full-screen tap catcher or hot area: catches, draws nothing.
class TapArea final : public Graphic {
 public:
  void Draw(Painter&) override {}
};

// Acts on its object and everything below it.
class CanvasGroup final : public Component {
 public:
  CanvasGroup() { role = Role::GROUP; }

  float alpha = 1;
  bool taps = true;            // false: nothing in it takes taps, and it lets them through
  bool ignoreParents = false;  // takes taps in a group that takes none
  bool visible = true;         // false: not drawn, though alive (a covered canvas)
  void Bind(Fields& f) override;
};

// How visible an object is: the alpha of its canvas group, else of its graphic.
float OpacityOf(SceneObject& object);
void SetOpacity(SceneObject& object, float alpha);

// Shows what is below it only inside its own rectangle.
class ClipArea final : public Component {
 public:
  ClipArea() { role = Role::CLIP; }
};
