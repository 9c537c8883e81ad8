// The newer daily rewards: a calendar of days with one prize, or two to choose from. The record of the
// server, and also the calendar that the player is on, with the prizes already taken.
#pragma once

#include "data/records/Record.h"

struct CalendarPrizes {
  int skuId = 0;                     // Sku
  std::string prizeType;             // DayRewardType, in any letter case
  bool prizeClaimed = false;         // or picked, until the day is claimed
  std::optional<::SkuData> SkuData;  // a prize without it is not valid
  void Bind(auto& f) {
    f("skuId", skuId)("prizeType", prizeType)("prizeClaimed", prizeClaimed)("SkuData", SkuData);
  }
};

struct CalendarDay {
  int day = 0;
  int catchUpCost = 0;     // coins for a missed day
  bool adEnabled = false;  // a video may double the prize, or give the second one too
  std::vector<CalendarPrizes> prizes;
  void Bind(auto& f) { f("day", day)("catchUpCost", catchUpCost)("adEnabled", adEnabled)("prizes", prizes); }
};

struct DailyCalendarJson : ConfigurationRecord {
  int maxCatchUpCount = 0;  // missed days that can be bought in one round of the calendar
  std::vector<CalendarDay> days;

  DailyCalendarJson() { segmentId = 0; }
  std::int64_t GetSegmentID() const { return segmentId.value_or(0); }
  bool IsConsumable() const { return !days.empty(); }
  // Days are themselves and equal no others, so a calendar read anew is always news.
  bool operator==(const DailyCalendarJson& o) const {
    return ConfigurationRecord::operator==(o) && maxCatchUpCount == o.maxCatchUpCount &&
           days.data() == o.days.data();
  }
  void Bind(auto& f) {
    f("maxCatchUpCount", maxCatchUpCount)("days", days)("versionData", versionData)("segmentId", segmentId);
  }
};
