#include "backend/TimeZoneFormatter.h"

#include <fmt/core.h>

#include "engine/Time.h"

namespace {

std::string OffsetAt(std::int64_t utc) {
  const std::int64_t minutes =
      (Calendar::ToUtcMilliseconds(Calendar::FromUtcMilliseconds(utc, true), false) - utc) / 60000;
  return fmt::format("{}{:02}:{:02}", minutes < 0 ? '-' : '+', std::abs(minutes) / 60,
                     std::abs(minutes) % 60);
}

}  // namespace

std::string TimeZoneFormatter::GetTimeZone() { return "UTC" + OffsetAt(Calendar::UtcMilliseconds()); }

std::string TimeZoneFormatter::GetLocalTimeWithOffset() {
  const std::int64_t now = Calendar::UtcMilliseconds();
  const DateTime t = Calendar::FromUtcMilliseconds(now, true);
  return fmt::format("{:04}-{:02}-{:02}T{:02}:{:02}:{:02}{}", t.year, t.month, t.day, t.hour, t.minute,
                     t.second, OffsetAt(now));
}
