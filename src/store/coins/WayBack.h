// Where the coin store leads when it closes: back to what the player was about to do, which he finishes if he
// has bought the coins for it.
#pragma once

#include "store/CoinStoreOpening.h"

enum class WayBack {
  NOTHING,  // what lies beneath shows again
  LIVES_STORE,
  LIVES_PURCHASE,
  LEVEL_INFO,
  LEVEL,
  BOOSTER_STORE,
  OUT_OF_MOVES,
  OUT_OF_MOVES_CONTINUE,
  OUT_OF_MOVES_UNDO,
  OUT_OF_MOVES_WILD_BRICK,
  MESSAGE_OFFER,
};

WayBack WayBackFrom(const CoinStoreOpening& opening, bool bought);
void GoBack(class Component& store, const CoinStoreOpening& opening, bool bought);
