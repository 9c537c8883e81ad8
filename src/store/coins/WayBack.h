// Where the coin store leads when it closes: back to what the player was about to do, which he finishes if he
// has bought the coins for it.
#pragma once

#include "data/Spending.h"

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

WayBack WayBackFrom(TabPath path, bool bought, bool singlePurchaseBoosters);
void GoBack(class Component& store, WayBack way, bool bought, int inAppId);
