// The board as it was just before a throw. The potline takes one before every throw made at rest, the board
// keeps them for the length of a level part, and each undo uses up the newest.
#pragma once

#include <array>
#include <string>
#include <vector>

#include "board/GamePotline.h"
#include "board/GameRiseAndDrop.h"
#include "board/Grid.h"
#include "data/BoardTypes.h"

struct CellMapUndo {
  int digits = -1;
  std::string alphas;
  BoosterType isBlaster = BoosterType::NONE;
};

struct Undo {
  int streak = 0;
  int pot = 0;
  int score = 0;
  int yI = 0;
  std::vector<Next> next;  // without objects
  std::string potlineString;
  int potlineForcedCount = 0;
  std::vector<BoosterType> potlineToBlast, paidBoosters;
  std::string validColorsString;
  Grid<CellMapUndo> cellMapUndo;
  std::array<std::vector<GameRiseAndDrop>, 7> riseAndDropList;  // what waited above each column
  Vec2 undoNextPosition;  // where the thrown brick starts its way back, in the line
};
