#include "platform/LocalSettings.h"

#include <sstream>

#include "engine/Files.h"

namespace {
std::string_view Trimmed(std::string_view text) {
  constexpr std::string_view blanks = " \t\r";
  const auto first = text.find_first_not_of(blanks);
  return first == text.npos ? std::string_view()
                            : text.substr(first, text.find_last_not_of(blanks) - first + 1);
}
}  // namespace

std::string LocalSettings::File() { return Files::DataFolder() + "/local-settings.txt"; }

std::string LocalSettings::Get(std::string_view name, std::string_view fallback) {
  std::istringstream lines(Files::Read(File()).value_or(""));
  for (std::string text; std::getline(lines, text);) {
    const std::string_view line = text;
    const auto equals = line.find('=');
    if (equals == line.npos || Trimmed(line.substr(0, equals)) != name) continue;
    if (auto value = Trimmed(line.substr(equals + 1)); !value.empty()) return std::string(value);
  }
  return std::string(fallback);
}
