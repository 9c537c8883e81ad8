// What the popup CoinStore is opened with.
#pragma once

#include "data/Spending.h"

struct CoinStoreOpening {
  TabPath tabPath = TabPath::NONE;  // the way back when it closes
  int coinsNeeded = 0;              // the whole price of what the player wants
  int inAppId = 0;                  // of the message whose offer waits for coins; 0: none
  bool fromBoosterStore = false;    // it waits out of sight, and takes over again
};
