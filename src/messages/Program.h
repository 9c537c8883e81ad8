// What the program tells of itself.
#pragma once

#include "framework/MessageHub.h"

// Sent when the player comes back to the game after a pause, and when a day begins while he leaves it open.
struct PlayerReturnedMessage final : MessageBase {
  bool newDay;  // whatever is asked once a day, or once a start, is asked again
};
