/*
 * Formats numbers and durations, converts colours, and keeps a clock that counts seconds in years
 * of exactly 365 days. DateTimeToPlokTime is the base of that clock: the current time and the
 * offset to UTC go through it, and PlokTimeToTimeStamp takes such a count apart again.
 */
#include "framework/GeneralFunctions.h"

#include "framework/Exception.h"

GeneralFunctions::State GeneralFunctions::state;

// ---- Texts

std::string GeneralFunctions::CultureNumberToString(int num) {
  std::string text = std::to_string(num);
  std::string separator = state.thousandsSeparator ? state.thousandsSeparator() : ",";
  // Separators go in from the right, so the places still to come stay valid. For a negative number
  // the loop ends at 1: "-123" gets none after its sign.
  for (int at = int(text.size()) - 3; at > (num < 0 ? 1 : 0); at -= 3)
    text.insert(std::size_t(at), separator);
  return text;
}

std::string GeneralFunctions::TimeStampToString(std::int64_t n) {
  if (n < 0) return fmt::format("{}:-{:02}", n / 60, -(n % 60));
  if (n <= 3600) return fmt::format("{}:{:02}", n / 60, n % 60);
  return fmt::format("{}:{:02}:{:02}", n / 3600, n % 3600 / 60, n % 60);
}

// ---- Colours and numbers

Color GeneralFunctions::HSVtoRGB(float H, float S, float V) {
  if (S == 0) return {V, V, V, 1};
  if (V == 0) return {0, 0, 0, 1};
  float h = H * 6, i = std::floor(h), f = h - i;
  float p = V * (1 - S), q = V * (1 - S * f), t = V * (1 - S * (1 - f));
  // One extra sector at both ends: a hue of 1 gives i = 6 and takes the last entry, red again.
  Color sectors[] = {{V, p, q}, {V, t, p}, {q, V, p}, {p, V, t}, {p, q, V}, {t, p, V}, {V, p, q}, {V, t, p}};
  // Negated so that NaN ends here too, before the cast to int.
  if (!(i >= -1 && i <= 6)) return {0, 0, 0, 1};
  Color c = sectors[int(i) + 1];
  return {Clamp01(c.r), Clamp01(c.g), Clamp01(c.b), 1};
}

bool GeneralFunctions::Equivalent(float a, float b) { return std::abs(a - b) <= 0.001f; }

// ---- The game clock

namespace {
constexpr std::int64_t Day = 86'400, Year = 365 * Day;
}

std::int64_t GeneralFunctions::DateTimeToPlokTime(const DateTime& time) {
  // Dates put together by hand may lack the day of the year.
  DateTime t = Calendar::FromUtcMilliseconds(Calendar::ToUtcMilliseconds(time, false), false);
  // 31 December of a leap year is day 366 and shares its seconds with the next 1 January.
  return t.year * Year + (t.dayOfYear - 1) * Day + t.hour * 3600 + t.minute * 60 + t.second;
}

std::int64_t GeneralFunctions::TimeStampToPlokTime() { return DateTimeToPlokTime(Calendar::Local()); }

std::int64_t GeneralFunctions::PlokTimeAheadOfUtc() {
  const std::int64_t now = Calendar::UtcMilliseconds();
  return DateTimeToPlokTime(Calendar::FromUtcMilliseconds(now, true)) - now / 1000;
}

int GeneralFunctions::TimeStampToDays() {
  DateTime now = Calendar::Local();
  return now.year * 365 + now.dayOfYear - 1;
}

std::int64_t GeneralFunctions::PlokTimeToEpoch(std::int64_t second) {
  // In 2024 this is 55 / 4 = 13, the leap days of 1972 to 2020; the current year's own is already
  // in its day of the year.
  std::int64_t leapDays = (Calendar::Local().year - 1969) / 4;
  return second - 1970 * Year + leapDays * Day;
}

std::string GeneralFunctions::PlokTimeToTimeStamp(std::int64_t secs) {
  std::int64_t year = secs / Year, rest = secs % Year;
  if (year < 1 || year > 9999) throw ArgumentOutOfRangeException("secs");
  std::int64_t firstOfJanuary = Calendar::ToUtcMilliseconds({.year = int(year)}, false);
  // The real calendar names the day: day 59, counted from 0, is 29 February in a leap year, else 1
  // March.
  DateTime date = Calendar::FromUtcMilliseconds(firstOfJanuary + rest / Day * Day * 1000, false);
  rest %= Day;
  return fmt::format("{}/{}/{:04} {:02}:{:02}:{:02}", date.month, date.day, date.year, rest / 3600,
                     rest / 60 % 60, rest % 60);
}
