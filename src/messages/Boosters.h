// What the booster buttons listen to.
#pragma once

#include "framework/MessageHub.h"

enum class BoosterType;

// A booster's count has changed.
struct UpdateBoosterButtonMessage final : MessageBase {
  BoosterType boosterType;
  bool shouldPulse;
};

// A booster was bought for coins: its button acts as if it were tapped.
struct PressBoosterButtonMessage final : MessageBase {
  BoosterType type;
};

// A lesson hides the counter of a booster, or shows it again.
struct ShowBoosterButtonCounterMessage final : MessageBase {
  BoosterType boosterType;
  bool shouldShow;
};

// "This one would help now."
struct ShowBoosterButtonHintMessage final : MessageBase {
  BoosterType boosterType, rainbowBoosterType;
};
