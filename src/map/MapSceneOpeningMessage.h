#pragma once

#include "framework/MessageHub.h"

// Sent on the "Game" hub by the curtain when the map scene opens.
struct MapSceneOpeningMessage final : MessageBase {
  using MessageBase::MessageBase;
};
