// What the daily calendar, its days and the offer to double a prize tell each other.
#pragma once

#include "framework/MessageHub.h"

enum class Sku;

struct CalendarPrizeSelectedMessage final : MessageBase {
  int prizeSelected;  // 0 or 1
  int date;           // the day's number
};

struct CalendarMissedDayPurchasedMessage final : MessageBase {};

// Is answered once, with the next message.
struct OpenDoubleRewardPopupMessage final : MessageBase {
  Sku rewardOneSkuId, rewardTwoSkuId;  // the second is None on a day with one prize
};

struct DoubleUpRewardPopupClosedMessage final : MessageBase {
  bool adWatched;
};
