// The toolbox that screens, effects, the board and the data share: texts of numbers and durations, colours,
// the shuffle, and the game clock.
//
// Game time counts seconds of the local clock with every year taken as 365 days. All moments on the device
// are stored in it, so its odd rule stays: 31 December of a leap year and 1 January after it read the same.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/Math.h"
#include "engine/Random.h"
#include "engine/Time.h"

class GeneralFunctions {
 public:
  // ---- Texts
  static std::string CultureNumberToString(int num);     // 1,234,567 with the language's own separator
  static std::string TimeStampToString(std::int64_t n);  // seconds: 0:59, 60:00, then 1:00:01

  // ---- Colours and numbers
  static Color HEXtoRGB(int HexVal) { return Color::Hex(std::uint32_t(HexVal)); }
  static Color HSVtoRGB(float H, float S, float V);  // each 0 to 1
  static bool Equivalent(float a, float b);          // at most 0.001 apart
  template <class T>
  static void ShuffleList(std::vector<T>& list) {
    for (int n = int(list.size()); n > 1;) {
      int k = state.rng.Range(0, n - 1);
      n--;
      std::swap(list[std::size_t(k)], list[std::size_t(n)]);
    }
  }

  // ---- The game clock
  static std::int64_t DateTimeToPlokTime(const DateTime& time);
  static std::int64_t TimeStampToPlokTime();  // now
  static int TimeStampToDays();               // today's number
  static std::int64_t PlokTimeAheadOfUtc();   // seconds from the one count to the other, here and today
  // Seconds since 1970 on the local clock; exact in this year.
  static std::int64_t PlokTimeToEpoch(std::int64_t second);
  static std::string PlokTimeToTimeStamp(std::int64_t secs);  // 3/5/2026 07:04:09

  struct State {
    // The language's, given by the game at start-up; none: ",".
    std::string (*thousandsSeparator)() = nullptr;
    Random rng{std::uint64_t(Calendar::UtcMilliseconds())};
  };
  static State state;
};

// Wall-clock time, from any thread.
class TimeUtility {
 public:
  static DateTime Now() { return Calendar::Local(); }
  static DateTime UtcNow() { return Calendar::Utc(); }
  static std::int64_t EpochTime() { return Calendar::UtcMilliseconds() / 1000; }
  // The fields as they are, without regard to time zones.
  static std::int64_t EpochTime(const DateTime& time) {
    return Calendar::ToUtcMilliseconds(time, false) / 1000;
  }
};
