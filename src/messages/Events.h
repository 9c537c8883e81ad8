// Ask the popups of the events to open. Each reports back to the popup queue when it closes.
#pragma once

#include "framework/MessageHub.h"

struct OpenTheChasePopupMessage final : MessageBase {};
struct OpenDashPopupMessage final : MessageBase {};
