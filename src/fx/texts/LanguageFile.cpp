#include "fx/texts/LanguageFile.h"

#include <fmt/format.h>

namespace LanguageFile {
namespace {

int Count(std::string_view text, std::string_view part) {
  int count = 0;
  for (std::size_t at = 0; (at = text.find(part, at)) != text.npos; at += part.size()) count++;
  return count;
}

}  // namespace

std::string Path(std::string_view language) { return fmt::format("Files/language_{}", language); }

Table Read(const JsonValue& json) {
  constexpr std::string_view mark = "</br>";
  Table table;
  for (auto& [key, value] : json.Members()) {
    std::string text = value.Text();
    for (std::size_t at = 0; (at = text.find(mark, at)) != text.npos;) text.replace(at, mark.size(), "\n");
    table.emplace(key, std::move(text));
  }
  return table;
}

std::vector<std::string> Compare(const JsonValue& translation, const JsonValue& english) {
  std::vector<std::string> faults;
  for (auto& [key, value] : english.Members()) {
    const std::string original = value.Text(), text = translation[key].Text();
    if (text.empty()) {
      faults.push_back(key + " is missing");
      continue;
    }
    for (std::string_view part : {"XXX", "</br>", "</link>", "<link=termsID>", "<link=privacyID>",
                                  "<link=privacyRequestID>", "<link=ccpaID>", "<link=MoreID>"})
      if (Count(text, part) != Count(original, part))
        faults.push_back(fmt::format("{} has {} {} times, the English text {} times", key, part,
                                     Count(text, part), Count(original, part)));
  }
  for (auto& [key, value] : translation.Members())
    if (!english.Has(key)) faults.push_back(key + " is not in the English table");
  return faults;
}

}  // namespace LanguageFile
