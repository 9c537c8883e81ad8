// Opens the booster store for one kind, after `delay` seconds.
#pragma once

#include "board/BoardTypes.h"
#include "economy/Spending.h"
#include "framework/MessageHub.h"

struct OpenTabBoosterStoreMessage final : MessageBase {
  OpenTabBoosterStoreMessage(Ref<Tracked> sender, float delay, BoosterType type, TabPath tabPath)
      : MessageBase(sender), delay(delay), type(type), tabPath(tabPath) {}
  const float delay;
  const BoosterType type;
  const TabPath tabPath;
};
