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

// A booster was bought for coins: its button acts as if it were tapped.
struct PressBoosterButtonMessage final : MessageBase {
  PressBoosterButtonMessage(Ref<Tracked> sender, BoosterType type) : MessageBase(sender), type(type) {}
  BoosterType type;
};

// A lesson hides the counter of a booster, or shows it again.
struct ShowBoosterButtonCounterMessage final : MessageBase {
  ShowBoosterButtonCounterMessage(Ref<Tracked> sender, BoosterType boosterType, bool shouldShow)
      : MessageBase(sender), boosterType(boosterType), shouldShow(shouldShow) {}
  BoosterType boosterType;
  bool shouldShow;
};

// "This one would help now."
struct ShowBoosterButtonHintMessage final : MessageBase {
  ShowBoosterButtonHintMessage(Ref<Tracked> sender, BoosterType boosterType, BoosterType rainbowBoosterType)
      : MessageBase(sender), boosterType(boosterType), rainbowBoosterType(rainbowBoosterType) {}
  BoosterType boosterType, rainbowBoosterType;
};
