// What the screen around the board tells and is told.
#pragma once

#include "framework/MessageHub.h"

// The top panel slides in, or out.
struct TopPannelTransitionMessage final : MessageBase {
  bool Show;
};

// Asks the bottom panel to come or go.
struct ShowGameBottomPanelMessage final : MessageBase {
  bool ShouldShow;
  float Delay;
  bool ShowInstantly;
};

// The level is over, one way or the other. Its three closing windows send it; nobody listens.
struct LevelFinishedMessage final : MessageBase {};

// The seconds left of a bonus level.
struct BonusLevelTimerMessage final : MessageBase {
  bool ShouldShow;
  int TimeLeft;
};

// The player leaves or loses a level.
struct LevelQuitMessage final : MessageBase {};

// Opens the offer of more moves when the last one is gone, or closes it again.
struct ShowLevelOutOfMoves final : MessageBase {
  bool ShouldShow;
  bool IsContinue = false, IsFromStore = false, IsUndo = false, IsWildBrick = false;
  bool ShouldBypassPreAnim = false;
};

// The rabbit of the out-of-moves popup comes or goes.
struct ShowEndOfLevelBunnyMessage final : MessageBase {
  bool ShouldShow;
  bool ShowBubble = true, IsHatEmpty = false;
};
