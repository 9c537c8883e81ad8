// Shows messages from the operators inside the game.
#pragma once

#include <string>
#include <vector>

#include "engine/Routine.h"

class IInAppMessageCommand {
 public:
  virtual ~IInAppMessageCommand() = default;
  // One type after another; ends when the last message is closed.
  virtual Routine ShowMultipleInAppMessages(std::vector<std::string> messageTypes) = 0;
};
