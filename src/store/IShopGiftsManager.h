// The free gift of the coin store, which can be claimed again after a while.
#pragma once

#include "engine/Callback.h"

class IShopGiftsManager {
 public:
  virtual ~IShopGiftsManager() = default;
  virtual bool IsShopGiftsFeatureActive() const = 0;
  virtual bool CanGiftBeClaimed() const = 0;

  Event<> OnUpdateState;  // it was claimed, or has become ready
};
