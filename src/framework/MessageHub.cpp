#include "framework/MessageHub.h"

#include "framework/Exception.h"

MessageBase::MessageBase(Ref<Tracked> sender) : _sender(sender) {
  if (!sender) throw ArgumentNullException("sender");
}

MessageHub::MessageHub() { LogInfo("MessageHub instantiated"); }
