// What the booster buttons listen to.
#pragma once

#include "board/BoardTypes.h"
#include "framework/MessageHub.h"

// A booster's count has changed.
struct UpdateBoosterButtonMessage final : MessageBase {
  UpdateBoosterButtonMessage(Ref<Tracked> sender, BoosterType boosterType, bool shouldPulse)
      : MessageBase(sender), boosterType(boosterType), shouldPulse(shouldPulse) {}
  BoosterType boosterType;
  bool shouldPulse;
};
