// Sells a refill of lives, or unlimited ones. One stands on the map and one in the level's scene.
#pragma once

#include "store/SlidingStore.h"

enum class TabPath;

class TabLivesStore : public SlidingStore {
 public:
  static inline Once<TabLivesStore> Instance;

  // The path says where closing it leads; NONE keeps the one it has.
  virtual void Open(float delay, TabPath tabPath) = 0;
  // The player has bought coins: he gets what he lacked them for, or the window again.
  virtual void BuyFromCoinStore() = 0;
};
