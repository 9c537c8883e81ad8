#include "social/NameLabel.h"

#include <algorithm>

#include "engine/Text.h"
#include "framework/Unicode.h"
#include "fx/FxLanguage.h"

namespace {

constexpr std::size_t MostLetters = 60;  // no label has room for more

// Accents, Arabic vowels, the joiner, kana's voicing and variation selectors.
bool BelongsToTheOneBefore(char32_t c) {
  constexpr std::pair<char32_t, char32_t> Marks[] = {
      {0x300, 0x36f}, {0x64b, 0x65f}, {0x200d, 0x200d}, {0x3099, 0x309a}, {0xfe00, 0xfe0f}};
  return std::ranges::any_of(Marks, [c](auto range) { return c >= range.first && c <= range.second; });
}

// The bytes at which the second and further letters begin.
std::vector<std::size_t> Cuts(std::string_view line) {
  std::vector<std::size_t> cuts;
  for (std::size_t at = 0; at < line.size() && cuts.size() < MostLetters;) {
    const std::size_t begin = at;
    if (!BelongsToTheOneBefore(NextCharacter(line, at)) && begin > 0) cuts.push_back(begin);
  }
  return cuts;
}

}  // namespace

std::string ShowName(Text& label, std::string_view name) {
  std::string line(name);
  std::ranges::replace_if(
      line, [](unsigned char c) { return c < ' '; }, ' ');
  auto show = [&](const std::string& shown) { label.text = label.markup ? Text::Literal(shown) : shown; };
  show(line);
  for (auto cuts = Cuts(line); !cuts.empty() && !label.Fits(); cuts.pop_back())
    show(line.substr(0, cuts.back()) + "…");
  return label.text;
}

void ShowName(FxLanguage& label, std::string_view name) {
  label.SetText("");  // gives it the language's font, in which the name is measured
  label.SetText(ShowName(*label.Owner()->Get<Text>(), name));
}
