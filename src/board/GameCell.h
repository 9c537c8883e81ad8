// One cell of the level part on the board.
#pragma once

#include "engine/Ref.h"

class GameBrickControl;

struct GameCell {
  int x = 0, y = 0;
  bool isActive = false;  // belongs to the board's shape; others never hold a brick
  // Reads as none once the brick is removed; a big brick stands in each cell it covers.
  Ref<GameBrickControl> gbc;

  void Clear() { gbc = {}; }
};

// What the dynamic potline sees of a cell: a frozen copy in which it may blast bricks to look ahead.
struct GameCellSnapshot {
  int x = 0, y = 0;
  bool isActive = false;
  bool empty = true;
  int color = 0;           // the brick's colour, 0 without a brick
  bool onlyColor = false;  // an ordinary brick of that colour: no wood, chain or ice on it

  void Set(const GameCell& cell);
  void Clear() { onlyColor = true, color = 0, empty = true; }
};
