#include "social/NameLabel.h"

#include <algorithm>

#include "engine/Text.h"
#include "framework/Unicode.h"
#include "fx/FxLanguage.h"

namespace {

constexpr std::size_t MostLetters = 60;  // no label has room for more

// The bytes at which the second and further letters begin.
std::vector<std::size_t> Cuts(std::string_view line) {
  std::vector<std::size_t> cuts;
  char32_t before = 0;
  for (std::size_t at = 0; at < line.size() && cuts.size() < MostLetters;) {
    const std::size_t begin = at;
    const char32_t c = NextCharacter(line, at);
    if (BeginsLetter(std::exchange(before, c), c) && begin > 0) cuts.push_back(begin);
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
