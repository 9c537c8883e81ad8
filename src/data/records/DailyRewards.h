// The older daily reward: one for each day of a week in a row.
#pragma once

#include "data/records/Record.h"

struct RewardItem {
  int coins = 0, row = 0, star = 0, col = 0, undo = 0, life = 0;
  int day = 0;  // 1 to 7
  bool operator==(const RewardItem&) const = default;
  void Bind(auto& f) {
    f("coins", coins)("row", row)("star", star)("col", col)("undo", undo)("life", life)("day", day);
  }
};

struct DailyRewards : ConfigurationRecord {
  std::vector<RewardItem> dailyRewardsItems;

  std::optional<RewardItem> GetDailyReward(int streakDay) const {
    for (auto& item : dailyRewardsItems)
      if (item.day == streakDay) return item;
    return {};
  }
  bool IsConsumable() const { return !dailyRewardsItems.empty(); }
  bool operator==(const DailyRewards&) const = default;
  void Bind(auto& f) {
    f("versionData", versionData)("segmentId", segmentId)("dailyRewardsItems", dailyRewardsItems);
  }
};
