/*
 * Turns a breadcrumb's moment into file time and into readable text.
 */
#include "framework/logging/History.h"

#include <fmt/core.h>

#include "engine/Time.h"

std::int64_t FileTime(std::int64_t utcMilliseconds) {
  // Shifts the start from 1970 to 1601, then turns milliseconds into 100 ns steps: 0 gives
  // 116444736000000000.
  return (utcMilliseconds + 11'644'473'600'000) * 10'000;
}
std::int64_t FileTimeNow() { return FileTime(Calendar::UtcMilliseconds()); }
std::int64_t HistoryNow() { return Calendar::UtcMilliseconds(); }

// The month comes before the day, as in "msg= started date03/09/2024 07:15:02.031".
std::string HistoryText(const std::string& data, std::int64_t utcMilliseconds) {
  DateTime t = Calendar::FromUtcMilliseconds(utcMilliseconds, false);
  return fmt::format("msg= {} date{:02}/{:02}/{:04} {:02}:{:02}:{:02}.{:03}", data, t.month, t.day, t.year,
                     t.hour, t.minute, t.second, t.millisecond);
}
