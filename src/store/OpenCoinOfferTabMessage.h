#pragma once

#include "framework/MessageHub.h"

// A bonus level has ended with coins. Whoever answers grants them and leads back to the map.
struct OpenCoinOfferTabMessage final : MessageBase {
  OpenCoinOfferTabMessage(Ref<Tracked> sender, int coinAmount)
      : MessageBase(sender), CoinAmount(coinAmount) {}
  const int CoinAmount;
};
