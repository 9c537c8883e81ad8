// The board's enumerations, for all who name a booster, a state or a kind of brick but need no board.
#pragma once

// The board's mode. Taps drop bricks in TOUCH only.
enum class GameState {
  NONE,            // idle: a bonus level's countdown, and after a win
  TUTORIAL,        // a script may run; every part begins here
  SCROLL_PREVIEW,  // the opening scroll over a tall part
  SCROLL_GAME,     // the tower rose and the window follows
  LEVEL_COMPLETED,
  TOUCH,                // play
  UNDO,                 // the last throw is being taken back
  LOCATE,               // start boosters are being placed
  LEVELPART_COMPLETED,  // the next part is being prepared, or the same one again
};

// Boosters of the whole game, and the blaster that a brick carries.
enum class BoosterType {
  NONE,
  UNDO,
  ROW_BLASTER,
  COL_BLASTER,
  STAR_BLASTER,
  RAINBOW_ROW_BLASTER,
  RAINBOW_COL_BLASTER,
  RAINBOW_STAR_BLASTER,
  WILD_BRICK,
};

// Where a booster comet flies to.
enum class BoosterSpawnType {
  DEFAULT,   // the next bricks
  WILD_BAR,  // the booster's own button
};

// How a brick enters the board.
enum class SpawnType {
  NONE,           // it simply stands there: level start, undo, a brick made anew
  POT,            // thrown from the potline
  TUTORIAL,       // let fall by a lesson
  RISE_AND_DROP,  // released from a bubble or balloon above its column
  BIGBOY_BREAK,   // a piece of a broken big brick
};

// The sides on which a shielded brick joins others.
enum class Shield { None, Horizontal, Vertical };

// Columns, then rows.
enum class BigBoyType { NONE, _2x2, _2x1, _1x2, _4x1, _3x1, _1x3 };

// The shape of a group of four, or a larger group.
enum class Combination { L, Z, T, I, O, FIVE };

// What a full streak bar brings.
enum class MatchStreakBonusTypes {
  wildBrick = 1,
  columnBlaster,
  rowBlaster,
  starBlaster,
  lives,
  undo,
  coins
};

inline bool IsRainbow(BoosterType type) {
  return type >= BoosterType::RAINBOW_ROW_BLASTER && type <= BoosterType::RAINBOW_STAR_BLASTER;
}
