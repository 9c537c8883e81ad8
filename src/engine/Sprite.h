// A picture to draw: a piece of an atlas page, or a texture of its own. Shared and immutable.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Math.h"

class Texture;  // pixels that the renderer knows; shared by the sprites of a page

struct Sprite {
  std::string name;
  Vec2 size;                                       // in units
  Vec2 pivot{0.5f, 0.5f};                          // of the picture, for "native" placement
  float left = 0, bottom = 0, right = 0, top = 0;  // margins in units that a sliced image keeps unstretched
  std::shared_ptr<const Texture> texture;
  Area uv;  // in the texture, 0 … 1, y downwards: min is the upper left

  // By name from the atlas ("heart"), or by path ("Sprites/heart").
  static std::shared_ptr<const Sprite> Load(std::string_view name);
  // All slices of a sheet in their order: "Sprites/GUI2".
  static std::vector<std::shared_ptr<const Sprite>> LoadSheet(std::string_view path);
  // From a decoded picture; `area` in pixels from the upper left, empty for all of it.
  static std::shared_ptr<const Sprite> From(const struct Picture& picture, Area area = {},
                                            float pixelsPerUnit = 100);
};
using SpriteRef = std::shared_ptr<const Sprite>;

// Decoded pixels, 4 bytes each (red, green, blue, alpha; not premultiplied), rows from the top.
struct Picture {
  int width = 0, height = 0;
  std::vector<std::uint8_t> pixels;
  bool Empty() const { return pixels.empty(); }

  static Picture Decode(std::string_view bytes);  // PNG or JPEG; empty when it is neither
  std::string EncodePng() const;
  std::string EncodeJpeg(int quality = 90) const;
  bool Save(const std::string& file) const;  // by its extension
  void CutRound();                           // leaves the inscribed circle, for faces
};
