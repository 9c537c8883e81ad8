// A session or refresh token, and when it ends. The value is a secret: never in a log or a message.
#pragma once

#include <cstdint>
#include <string>

// A moment, stored as "2026-12-26T13:05:00.250Z".
struct UtcTime {
  static constexpr std::int64_t Never = 253402300799999;  // the last millisecond of the year 9999
  std::int64_t milliseconds = 0;                          // since 1970
};
bool ReadPlain(std::string_view text, UtcTime& time);
void WritePlain(const UtcTime& time, std::string& text);

struct Token {
  std::string Value;
  UtcTime ExpirationTimeUtc;

  bool IsValid() const;
  void Bind(auto& f) { f("Value", Value)("ExpirationTimeUtc", ExpirationTimeUtc); }
};
