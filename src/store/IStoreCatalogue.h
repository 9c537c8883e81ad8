// What the store sells, and whether it can sell now.
#pragma once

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
  virtual bool IsAvailable() const = 0;  // online, and the catalogue is there
  virtual StoreStatus Status() const = 0;
};
