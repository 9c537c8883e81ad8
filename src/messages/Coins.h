// What the coin counters on every screen listen to.
#pragma once

#include "framework/MessageHub.h"

struct UpdateCoinsBalanceMessage final : MessageBase {
  bool pumpIt = false;  // with a pump of the counter
  bool timeOut = true;  // the count-up waits for flying coins, but not for ever
};
