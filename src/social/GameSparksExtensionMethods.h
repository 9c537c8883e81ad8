// Small helpers that the timers and lists of tournaments and clans share.
#pragma once

#include <fmt/format.h>

#include <algorithm>
#include <cstdint>
#include <string>

namespace GameSparksExtensionMethods {

// "26:00:05", under an hour "59:03". The hours stop at 99; a time that is over reads "00:00".
inline std::string ToHMSFormat(std::int64_t seconds) {
  seconds = std::max<std::int64_t>(seconds, 0);
  const auto hours = std::min<std::int64_t>(seconds / 3600, 99);
  const auto rest = fmt::format("{:02}:{:02}", seconds / 60 % 60, seconds % 60);
  return hours > 0 ? fmt::format("{:02}:{}", hours, rest) : rest;
}

}  // namespace GameSparksExtensionMethods
