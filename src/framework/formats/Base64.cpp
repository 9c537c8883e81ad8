/*
 * Turns bytes into Base64 text and back. The encoder fills groups of four letters; the decoder
 * reverses them through a table built from the same alphabet, skips blanks and line ends, and
 * returns none for malformed text.
 */
#include "framework/Base64.h"

#include <array>
#include <cstdint>

static constexpr std::string_view letters =
    "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

std::string Base64::Encode(std::string_view bytes) {
  std::string text((bytes.size() + 2) / 3 * 4, '=');
  char* out = text.data();
  for (std::size_t i = 0; i < bytes.size(); i += 3) {
    std::size_t count = std::min<std::size_t>(3, bytes.size() - i);
    std::uint32_t bits = 0;
    for (std::size_t k = 0; k < 3; k++) bits = bits << 8 | (k < count ? std::uint8_t(bytes[i + k]) : 0);
    // One letter more than there are bytes; the rest keep the "=" of the prefill. The lone byte
    // "M" gives "TQ==".
    for (std::size_t k = 0; k <= count; k++) out[k] = letters[bits >> (18 - 6 * k) & 63];
    out += 4;
  }
  return text;
}

std::optional<std::string> Base64::Decode(std::string_view text) {
  static constexpr auto values = [] {
    std::array<std::int8_t, 256> v;
    v.fill(-1);
    for (std::size_t i = 0; i < letters.size(); i++) v[std::uint8_t(letters[i])] = std::int8_t(i);
    return v;
  }();
  std::string bytes;
  bytes.reserve(text.size() / 4 * 3);
  std::uint32_t bits = 0;
  int count = 0, padding = 0;  // of the current four letters
  bool ended = false;
  for (char c : text) {
    if (c == ' ' || c == '\n' || c == '\r' || c == '\t') continue;
    if (ended) return {};
    if (c == '=') {
      // One letter holds six bits, less than a byte, so padding starts at the third place at the
      // earliest.
      if (count < 2) return {};
      padding++;
      bits <<= 6;
    } else {
      int value = values[std::uint8_t(c)];
      if (value < 0 || padding) return {};
      bits = bits << 6 | std::uint32_t(value);
    }
    if (++count < 4) continue;
    for (int k = 0; k < 3 - padding; k++) bytes += char(bits >> (16 - 8 * k));
    ended = padding > 0;
    bits = 0, count = padding = 0;
  }
  // A group left unfinished is refused, so padding cannot be omitted.
  if (count) return {};
  return bytes;
}
