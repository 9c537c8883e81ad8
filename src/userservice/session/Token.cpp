#include "userservice/session/Token.h"

#include <fmt/core.h>

#include <cstdio>

#include "engine/Time.h"

bool Token::IsValid() const { return ExpirationTimeUtc.milliseconds > Calendar::UtcMilliseconds(); }

bool ReadPlain(std::string_view text, UtcTime& time) {
  const std::string whole(text);
  DateTime t;
  int length = 0;
  if (std::sscanf(whole.c_str(), "%4d-%2d-%2dT%2d:%2d:%2d%n", &t.year, &t.month, &t.day, &t.hour, &t.minute,
                  &t.second, &length) != 6)
    return false;
  const char* rest = whole.c_str() + length;
  if (*rest == '.')
    for (int worth = 100; *++rest >= '0' && *rest <= '9'; worth /= 10) t.millisecond += (*rest - '0') * worth;
  int hours = 0, minutes = 0;
  const bool offset =
      (*rest == '+' || *rest == '-') && std::sscanf(rest + 1, "%2d:%2d", &hours, &minutes) == 2;
  if (!offset && *rest && std::string_view(rest) != "Z") return false;
  time.milliseconds =
      Calendar::ToUtcMilliseconds(t, false) - (*rest == '-' ? -1 : 1) * (hours * 60 + minutes) * 60000;
  return true;
}

void WritePlain(const UtcTime& time, std::string& text) {
  if (time.milliseconds >= UtcTime::Never) {
    text += "9999-12-31T23:59:59.9999999";
    return;
  }
  const DateTime t = Calendar::FromUtcMilliseconds(time.milliseconds, false);
  text += fmt::format("{:04}-{:02}-{:02}T{:02}:{:02}:{:02}.{:03}Z", t.year, t.month, t.day, t.hour, t.minute,
                      t.second, t.millisecond);
}
