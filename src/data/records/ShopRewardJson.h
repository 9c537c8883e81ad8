// The free gift of the coin store.
#pragma once

#include "data/records/Record.h"

struct ShopRewardJson : ConfigurationRecord {
  struct FreeGift {
    int skuId = 0;  // Sku
    SkuData skuData;
    bool operator==(const FreeGift&) const = default;
    void Bind(auto& f) { f("skuId", skuId)("skuData", skuData); }
  };
  std::int64_t RewardIntervalMinutes = 0;  // between two gifts
  std::vector<FreeGift> Rewards;           // the goods of one gift

  bool operator==(const ShopRewardJson&) const = default;
  void Bind(auto& f) {
    f("RewardIntervalMinutes", RewardIntervalMinutes)("Rewards", Rewards);
    f("versionData", versionData)("segmentId", segmentId);
  }
};
