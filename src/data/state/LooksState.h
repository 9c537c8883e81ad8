// Measures, colours and sprites that the board and the effects share. Main thread only.
#pragma once

#include <array>
#include <memory>
#include <vector>

#include "engine/Math.h"

struct Sprite;

struct LooksState {
  float shakeCamera = 0;  // decays by itself
  int brickDefaultScore = 10;
  int levelDefaultHeight = 10;          // rows on the screen
  int levelDefaultHeightAdjusted = 10;  // the same on this screen: more on a tall one
  Vec2 size{1.16f, 1.16f};              // of a brick's rectangle
  Vec2 pivot{0.5f, 0.5f};
  std::vector<std::shared_ptr<const Sprite>> sprGUI2;
  std::array<Color, 10> bricksColorsArray{Color::Hex(0xFFFFFF), Color::Hex(0xE90016), Color::Hex(0xFFDB11),
                                          Color::Hex(0x095DF0), Color::Hex(0x00A41E), Color::Hex(0xFC760A),
                                          Color::Hex(0xCC15F3), Color::Hex(0x323232), Color::Hex(0xFFFFFF),
                                          Color::Hex(0xC3CADA)};
};

extern LooksState looksState;
