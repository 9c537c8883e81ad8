/*
 * Small text helpers for joining addresses, hashing, trimming, changing case and packing UTF-16
 * into bytes. The hash and the two byte conversions go through the UTF-16 helpers, while the
 * others work on the bytes as they stand. No state is kept between calls.
 */
#include "framework/StringExtensions.h"

#include "framework/Unicode.h"

// Leaves one slash at the joint: "a//" and "/b" give "a/b", and an empty relativeUrl gives "a/".
std::string StringExtensions::CombineUriToString(std::string_view baseUri, std::string_view relativeUrl) {
  while (baseUri.ends_with('/')) baseUri.remove_suffix(1);
  while (relativeUrl.starts_with('/')) relativeUrl.remove_prefix(1);
  return std::string(baseUri).append("/").append(relativeUrl);
}

std::int32_t StringExtensions::GetPersistentHash(std::string_view text) {
  std::uint32_t halves[2] = {352654597, 352654597};  // of the even and the odd units
  std::size_t index = 0;
  for (char16_t unit : ToUtf16(text)) {
    std::uint32_t& half = halves[index++ % 2];
    // Multiplies first, then mixes the unit in by XOR; unsigned arithmetic makes overflow wrap, so
    // results stay the same on each run.
    half = half * 33 ^ unit;
  }
  return std::int32_t(halves[0] + halves[1] * 1566083941u);
}

// The result is a view into text and lives no longer than its storage.
std::string_view StringExtensions::Trimmed(std::string_view text) {
  constexpr std::string_view Blanks = " \t\r\n\v\f";
  const std::size_t first = text.find_first_not_of(Blanks);
  if (first == text.npos) return {};
  return text.substr(first, text.find_last_not_of(Blanks) - first + 1);
}

std::string StringExtensions::Lower(std::string_view text) {
  std::string lower(text);
  for (char& c : lower)
    if (c >= 'A' && c <= 'Z') c = char(c - 'A' + 'a');
  return lower;
}

std::string StringExtensions::ToUtf16Bytes(std::string_view utf8) {
  std::string bytes;
  // Low byte first: "A" becomes 41 00.
  for (char16_t unit : ToUtf16(utf8)) bytes += {char(unit & 0xff), char(unit >> 8)};
  return bytes;
}

// Pairs bytes low first; an odd last byte has no partner and is dropped.
std::string StringExtensions::FromUtf16Bytes(std::string_view bytes) {
  std::u16string units;
  for (std::size_t i = 0; i + 1 < bytes.size(); i += 2)
    units += char16_t(std::uint8_t(bytes[i]) | std::uint8_t(bytes[i + 1]) << 8);
  return ToUtf8(units);
}
