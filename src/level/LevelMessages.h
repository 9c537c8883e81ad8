// What the screen around the board tells and is told on the "Game" hub.
#pragma once

#include "framework/MessageHub.h"
#include "level/ShowLevelOutOfMoves.h"

// The top panel slides in, or out.
struct TopPannelTransitionMessage final : MessageBase {
  TopPannelTransitionMessage(Ref<Tracked> sender, bool show) : MessageBase(sender), Show(show) {}
  const bool Show;
};

// Asks the bottom panel to come or go.
struct ShowGameBottomPanelMessage final : MessageBase {
  ShowGameBottomPanelMessage(Ref<Tracked> sender, bool shouldShow, float delay, bool showInstantly)
      : MessageBase(sender), ShouldShow(shouldShow), Delay(delay), ShowInstantly(showInstantly) {}
  const bool ShouldShow;
  const float Delay;
  const bool ShowInstantly;
};

// The level is over, one way or the other.
struct LevelFinishedMessage final : MessageBase {
  using MessageBase::MessageBase;
};

// The seconds left of a bonus level.
struct BonusLevelTimerMessage final : MessageBase {
  BonusLevelTimerMessage(Ref<Tracked> sender, bool shouldShow, int timeLeft)
      : MessageBase(sender), ShouldShow(shouldShow), TimeLeft(timeLeft) {}
  const bool ShouldShow;
  const int TimeLeft;
};
