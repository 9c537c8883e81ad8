// The player's time zone and local time, as the backend wants them.
#pragma once

#include <string>

namespace TimeZoneFormatter {
std::string GetTimeZone();             // "UTC-05:30"
std::string GetLocalTimeWithOffset();  // "2026-12-26T13:05:00+01:00"
}  // namespace TimeZoneFormatter
