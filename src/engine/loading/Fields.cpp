/*
 * Turns text from content files into numbers, flags, points, areas and colours, and writes such
 * values back as text. The overloads for points and areas share ReadNumbers, which hands its words
 * one by one to ReadNumber. A reader that returns false leaves the caller's value as it was, so a
 * default survives a bad text.
 */
#include "engine/Fields.h"

#include <cmath>
#include <cstdio>

namespace values {

namespace {
std::string_view Trim(std::string_view s) {
  while (!s.empty() && (s.front() == ' ' || s.front() == '\t' || s.front() == '\n')) s.remove_prefix(1);
  while (!s.empty() && (s.back() == ' ' || s.back() == '\t' || s.back() == '\n')) s.remove_suffix(1);
  return s;
}

// Reads numbers separated by spaces; the count, or -1 where something else stands.
int ReadNumbers(std::string_view text, float* numbers, int most) {
  int n = 0;
  for (text = Trim(text); !text.empty(); text = Trim(text)) {
    std::size_t end = text.find_first_of(" \t\n");
    // The count is tested before anything is stored, so "1 2 3" read as a point gives -1 and does
    // not overrun the array. A double beyond float's range is refused, since converting it would
    // be undefined.
    double d;
    if (n == most || !ReadNumber(text.substr(0, end), d) || std::abs(d) > std::numeric_limits<float>::max())
      return -1;
    numbers[n++] = float(d);
    // After the last word `end` is npos, and remove_prefix must not go past the end.
    text.remove_prefix(std::min(end, text.size()));
  }
  return n;
}
}  // namespace

bool ReadNumber(std::string_view text, double& value) {
  text = Trim(text);
  double d;
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), d);
  // The text must be used up: "12px" stops at the p and fails. from_chars also accepts "inf" and
  // "nan", hence isfinite.
  if (error != std::errc() || end != text.data() + text.size() || !std::isfinite(d)) return false;
  value = d;
  return true;
}

bool ReadWhole(std::string_view text, std::int64_t& value) {
  text = Trim(text);
  std::int64_t i;
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), i);
  if (error != std::errc() || end != text.data() + text.size()) return false;
  value = i;
  return true;
}

bool ReadFlag(std::string_view text, bool& value) {
  text = Trim(text);
  if (text != "true" && text != "false") return false;
  value = text == "true";
  return true;
}

bool ReadPlain(std::string_view text, Vec2& value) {
  float n[2];
  int count = ReadNumbers(text, n, 2);
  if (count < 1) return false;
  // One number serves both axes: for "2" the count is 1, so n[0] is taken twice and gives (2, 2).
  value = {n[0], n[count - 1]};
  return true;
}

bool ReadPlain(std::string_view text, Area& value) {
  float n[4];
  int count = ReadNumbers(text, n, 4);
  if (count == 1) n[1] = n[2] = n[3] = n[0];
  if (count != 1 && count != 4) return false;
  value = {{n[0], n[1]}, {n[2], n[3]}};
  return true;
}

bool ReadPlain(std::string_view text, Color& value) {
  text = Trim(text);
  if ((text.size() != 7 && text.size() != 9) || text[0] != '#') return false;
  std::uint32_t bits;
  auto [end, error] = std::from_chars(text.data() + 1, text.data() + text.size(), bits, 16);
  if (error != std::errc() || end != text.data() + text.size()) return false;
  // For "#ff000080" the shift leaves ff0000 and the low byte 0x80 gives an alpha of 128 / 255,
  // about 0.5.
  value = text.size() == 7 ? Color::Hex(bits) : Color::Hex(bits >> 8).WithAlpha((bits & 255) / 255.0f);
  return true;
}

void WriteNumber(double value, std::string& text) {
  char buffer[32];
  auto r = std::to_chars(buffer, buffer + sizeof buffer, value);
  text.append(buffer, r.ptr);
}

void WritePlain(const Vec2& value, std::string& text) {
  WriteNumber(value.x, text);
  text += ' ';
  WriteNumber(value.y, text);
}

void WritePlain(const Area& value, std::string& text) {
  WritePlain(value.min, text);
  text += ' ';
  WritePlain(value.max, text);
}

void WritePlain(const Color& value, std::string& text) {
  auto byte = [](float v) { return int(std::lround(Clamp01(v) * 255)); };
  // Room for "#", eight digits and the closing zero. The short format simply ignores the alpha
  // argument.
  char buffer[10];
  std::snprintf(buffer, sizeof buffer, value.a < 1 ? "#%02x%02x%02x%02x" : "#%02x%02x%02x", byte(value.r),
                byte(value.g), byte(value.b), byte(value.a));
  text += buffer;
}

}  // namespace values
