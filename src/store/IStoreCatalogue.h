// What the store sells, and whether it can sell now.
#pragma once

#include "store/ProductStore.h"

enum class StoreStatus {
  NotInitialized,
  Ready,
  PurchasingUnavailable,
  NoProductsAvailable,
  AppNotKnown,
};

class IStoreCatalogue {
 public:
  virtual ~IStoreCatalogue() = default;
  // Whether a purchase can be started now. When not, it tells the player why: ask only where he wants to buy.
  virtual bool StoreAvailable() = 0;
  virtual StoreStatus Status() const = 0;
  virtual ProductStoreEntries PiggyBankProductStoreEntries() const { return {}; }
};
