// Keeps the time of the last free gift, by the device's clock in UTC, and gives the next one when it is due.
#pragma once

#include "engine/Routine.h"
#include "store/IShopGiftsManager.h"

class ShopGiftsManager final : public IShopGiftsManager, public Tracked {
 public:
  void Init();
  bool IsShopGiftsFeatureActive() const override;
  bool CanGiftBeClaimed() const override;
  double SecondsUntilGiftCanBeClaimed() const override;
  std::vector<ShopRewardJson::FreeGift> GetRewards() const override;
  void TryClaimGift(Callback<> onComplete) override;

 private:
  Routine Tick();
};
