// A table of texts, "Files/language_EN": {"WELCOME_TITLE": "Welcome!", …}. In a text "</br>" breaks the line
// and "XXX" is the place of a value.
#pragma once

#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "framework/Json.h"

namespace LanguageFile {

using Table = std::unordered_map<std::string, std::string>;

std::string Path(std::string_view language);  // the resource
Table Read(const JsonValue& json);            // with real line breaks

// What a translation lacks or has too much: keys, places of values, and links.
std::vector<std::string> Compare(const JsonValue& translation, const JsonValue& english);

}  // namespace LanguageFile
