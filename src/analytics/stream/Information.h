// The device, as error events describe it.
#pragma once

#include "framework/Json.h"

namespace Information {
JsonValue GetDevice();
// Of a text like "Linux 6.1.0-18": "Linux", and "6.1.0", of whose later groups only one digit counts.
std::string GetOSName(std::string_view system);
std::string GetOSVersion(std::string_view system);
}  // namespace Information
