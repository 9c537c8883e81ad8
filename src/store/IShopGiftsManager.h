// The free gift of the coin store, which can be claimed again after a while.
#pragma once

#include <vector>

#include "data/records/ShopRewardJson.h"
#include "engine/Callback.h"

class IShopGiftsManager {
 public:
  virtual ~IShopGiftsManager() = default;
  virtual bool IsShopGiftsFeatureActive() const = 0;
  virtual bool CanGiftBeClaimed() const = 0;
  virtual double SecondsUntilGiftCanBeClaimed() const = 0;
  virtual std::vector<ShopRewardJson::FreeGift> GetRewards() const = 0;
  virtual void TryClaimGift(Callback<> onComplete) = 0;  // nothing when it isn't due

  Event<> OnUpdateState;  // twice a second, while the feature is on
};
