#pragma once

#include "framework/MessageHub.h"

// Sent on the "Game" hub when the player leaves or loses a level.
struct LevelQuitMessage final : MessageBase {
  using MessageBase::MessageBase;
};
