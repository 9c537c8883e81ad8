// What the coin counters on every screen listen to.
#pragma once

#include "framework/MessageHub.h"

struct UpdateCoinsBalanceMessage final : MessageBase {
  explicit UpdateCoinsBalanceMessage(Ref<Tracked> sender, bool pumpIt = false, bool timeOut = true)
      : MessageBase(sender), pumpIt(pumpIt), timeOut(timeOut) {}
  bool pumpIt;   // with a pump of the counter
  bool timeOut;  // the count-up waits for flying coins, but not for ever
};
