// Shows messages from the operators inside the game, one popup after another, and carries out what they
// offer. Everybody who asks the container gets one of his own.
#pragma once

#include <string>
#include <vector>

#include "engine/Callback.h"
#include "engine/Routine.h"
#include "framework/Promise.h"

struct InAppMessage;

class IInAppMessageCommand {
 public:
  virtual ~IInAppMessageCommand() = default;
  // The follow-up runs when a popup closes, or once when there is none to show. Resolves at the end of the
  // pass, after its InAppPurchasedMessage, with whether anything was shown.
  virtual IPromise<bool> ShowInAppMessages(std::string messageType, Callback<> additionSteps = {}) = 0;
  // One type after another; ends when the last message is closed.
  virtual Routine ShowMultipleInAppMessages(std::vector<std::string> messageTypes) = 0;

  // ---- For the popup
  virtual void HandleOkButtonPressed(int appId) = 0;
  virtual void HandleCloseButtonPressed(int appId) = 0;
  // Prepares one message whose popup the caller opens itself.
  virtual void TriggeredFromIcon(bool fromMap, const InAppMessage& message) = 0;
};
