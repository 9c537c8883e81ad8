// What coins are spent on, and where from. Each is paid with `Wallet::Pay` or `Wallet::Buy` (data/Wallet.h),
// which tell the statistics both names.
#pragma once

// Beside each stands who takes the coins. A booster is bought singly in a level (GameBoosters) or before it
// (TabLevelInfoPlayBoosterButton), or in packs (TabBoosterStoreController).
enum class BuyType {
  NONE,
  CONTINUE,  // more moves: OutOfMovesWindow
  REFILL,    // all lives: LivesStoreWindow
  UNDO,
  ROW_BLASTER,
  STAR_BLASTER,
  COLUMN_BLASTER,
  WILD_BRICK,   // also when the moves are out: EndOfLevelWildBrickController
  LIFETIME,     // unlimited lives: LivesStoreWindow
  LIFE,         // lives received, which cost nothing
  CREATE_CLAN,  // ClanFee
  IN_APP,       // what a message offers: PlokInAppMessageCommand
  RAINBOW_ROW_BLASTER,
  RAINBOW_STAR_BLASTER,
  RAINBOW_COLUMN_BLASTER,
  CALENDAR_MISSED_DAY,  // DailyCalendarController
  SINGLE_LIFE,          // LivesStoreWindow, and TabLevelInfoPlay at the start of a level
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
