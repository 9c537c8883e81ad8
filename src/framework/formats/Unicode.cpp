/*
 * Converts between UTF-8 and UTF-16 and answers a few questions about characters. NextCharacter is
 * the one decoder of UTF-8: ToUtf16 and IsBlank step through a text with it, and it moves their
 * position on. The two Append overloads encode a character the other way. Malformed input becomes
 * UnknownCharacter instead of an error, so conversions run to the end of the text.
 */
#include "framework/Unicode.h"

#include <algorithm>
#include <clocale>
#include <cstdint>
#include <cwctype>

namespace {

void Append(std::u16string& text, char32_t c) {
  if (c < 0x10000) {
    text += char16_t(c);
  } else {
    // U+1F600 less 0x10000 is 0xF600: its upper bits 0x3D give D83D, its lower ten bits 0x200 give
    // DE00.
    text += char16_t(0xD800 + ((c - 0x10000) >> 10));
    text += char16_t(0xDC00 + ((c - 0x10000) & 0x3FF));
  }
}

void Append(std::string& text, char32_t c) {
  if (c < 0x80) {
    text += char(c);
    return;
  }
  int more = c < 0x800 ? 1 : c < 0x10000 ? 2 : 3;
  constexpr std::uint8_t marks[] = {0, 0xC0, 0xE0, 0xF0};
  // The lead byte takes the top bits, then the loop adds six bits at a time: U+20AC has more = 2
  // and becomes E2 82 AC.
  text += char(marks[more] | c >> 6 * more);
  while (more--) text += char(0x80 | (c >> 6 * more & 0x3F));
}

template <std::size_t N>
bool IsIn(const std::pair<char32_t, char32_t> (&ranges)[N], char32_t c) {
  return std::ranges::any_of(ranges, [c](auto range) { return c >= range.first && c <= range.second; });
}

}  // namespace

// Needs at < text.size(). On success at moves past the whole character; on failure it has moved by
// one byte, so a caller's loop still advances and tries again at the next byte. A cut-off E2 82
// thus gives two unknown characters.
char32_t NextCharacter(std::string_view text, std::size_t& at) {
  std::uint8_t first = std::uint8_t(text[at++]);
  if (first < 0x80) return first;
  int more = first >= 0xF0 && first < 0xF5   ? 3
             : first >= 0xE0 && first < 0xF0 ? 2
             : first >= 0xC2 && first < 0xE0 ? 1
                                             : 0;
  // Must come before the loop below, which reads the following bytes without checking the length.
  if (!more || at + std::size_t(more) > text.size()) return UnknownCharacter;
  char32_t c = first & (0x3F >> more);
  for (int i = 0; i < more; i++) {
    std::uint8_t next = std::uint8_t(text[at + std::size_t(i)]);
    if ((next & 0xC0) != 0x80) return UnknownCharacter;
    c = c << 6 | (next & 0x3F);
  }
  // The smallest character that needs each length. E0 80 80 decodes to 0, below 0x800, so this
  // overlong form is refused, as are surrogates and values past 0x10FFFF.
  constexpr char32_t least[] = {0, 0x80, 0x800, 0x10000};
  if (c < least[more] || c > 0x10FFFF || (c >= 0xD800 && c < 0xE000)) return UnknownCharacter;
  at += std::size_t(more);
  return c;
}

std::u16string ToUtf16(std::string_view utf8) {
  std::u16string text;
  for (std::size_t at = 0; at < utf8.size();) Append(text, NextCharacter(utf8, at));
  return text;
}

std::string ToUtf8(std::u16string_view utf16) {
  std::string text;
  for (std::size_t i = 0; i < utf16.size(); i++) {
    char32_t c = utf16[i];
    bool high = c >= 0xD800 && c < 0xDC00, low = c >= 0xDC00 && c < 0xE000;
    // A proper pair is joined and ++i skips its second half; D83D DE00 gives 0x1F600 again. A half
    // without its partner becomes UnknownCharacter.
    if (high && i + 1 < utf16.size() && utf16[i + 1] >= 0xDC00 && utf16[i + 1] < 0xE000)
      c = 0x10000 + ((c - 0xD800) << 10) + (char32_t(utf16[++i]) - 0xDC00);
    else if (high || low)
      c = UnknownCharacter;
    Append(text, c);
  }
  return text;
}

// Works unit by unit, so a letter beyond U+FFFF, being two surrogates, isn't lowered as a whole.
// If the locale can't be made, the process's current one decides.
std::string ToLower(std::string_view utf8) {
  static const locale_t unicode = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
  std::u16string units = ToUtf16(utf8);
  for (char16_t& unit : units) unit = char16_t(unicode ? towlower_l(unit, unicode) : std::towlower(unit));
  return ToUtf8(units);
}

// False when c belongs to the letter before it: "e" followed by U+0301 stays one letter, and
// whatever follows a joiner is tied to it.
bool BeginsLetter(char32_t before, char32_t c) {
  constexpr char32_t Joiner = 0x200d;
  constexpr std::pair<char32_t, char32_t> Marks[] = {
      {0x300, 0x36f},   {0x483, 0x489},   {0x591, 0x5c7},   {0x610, 0x61a},   {0x64b, 0x65f},
      {0x670, 0x670},   {0x6d6, 0x6ed},   {0x900, 0x903},   {0x93a, 0x94f},   {0xe31, 0xe3a},
      {0xe47, 0xe4e},   {0x1160, 0x11ff}, {0x1ab0, 0x1aff}, {0x1dc0, 0x1dff}, {Joiner, Joiner},
      {0x20d0, 0x20ff}, {0x3099, 0x309a}, {0xfe00, 0xfe0f}, {0xfe20, 0xfe2f}, {0x1f3fb, 0x1f3ff}};
  return before != Joiner && !IsIn(Marks, c);
}

// Stops at the first character outside the table; an empty text counts as blank.
bool IsBlank(std::string_view text) {
  constexpr std::pair<char32_t, char32_t> Unseen[] = {
      {0, ' '},         {0x7f, 0xa0},     {0xad, 0xad},     {0x34f, 0x34f},    {0x61c, 0x61c},
      {0x115f, 0x1160}, {0x1680, 0x1680}, {0x17b4, 0x17b5}, {0x180b, 0x180f},  {0x2000, 0x200f},
      {0x2028, 0x202f}, {0x205f, 0x206f}, {0x2800, 0x2800}, {0x3000, 0x3000},  {0x3164, 0x3164},
      {0xfe00, 0xfe0f}, {0xfeff, 0xfeff}, {0xffa0, 0xffa0}, {0xe0000, 0xe0fff}};
  for (std::size_t at = 0; at < text.size();)
    if (!IsIn(Unseen, NextCharacter(text, at))) return false;
  return true;
}
