/*
 * Writes a log line whenever a message hub is created.
 */
#include "framework/MessageHub.h"

#include "framework/Exception.h"

MessageHub::MessageHub() { LogInfo("MessageHub instantiated"); }
