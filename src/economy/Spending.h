// What coins are spent on, and where from. Both names go to the statistics with every purchase.
#pragma once

enum class BuyType {
  NONE,
  CONTINUE,  // more moves
  REFILL,    // all lives
  UNDO,
  ROW_BLASTER,
  STAR_BLASTER,
  COLUMN_BLASTER,
  WILD_BRICK,
  LIFETIME,  // unlimited lives
  LIFE,      // lives received
  CREATE_CLAN,
  IN_APP,
  RAINBOW_ROW_BLASTER,
  RAINBOW_STAR_BLASTER,
  RAINBOW_COLUMN_BLASTER,
  CALENDAR_MISSED_DAY,
  SINGLE_LIFE,
};

// Where a store was opened from, which also decides where closing it leads.
enum class TabPath {
  NONE,
  MAP,
  MAP_LIVES,
  PLAY_LIVES,
  PLAY_VR_LIVES,
  PLAY_BOOSTER,
  GAME_BOOSTER,
  GAME_UNDO,
  GAME_OOMOVES_CONTINUE,
  GAME_OOMOVES_UNDO,
  MAP_PIGGYBANK_NOTE,
  CLANS,
  IN_APP_MESSAGE,
  GAME_WILDBRICK,
  PLAY_BUY_SINGLE_LIFE,
};
