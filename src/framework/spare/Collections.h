// Small helpers for enumerations, maps and lists.
#pragma once

#include <algorithm>
#include <charconv>
#include <ranges>
#include <string>

#include "engine/Enum.h"
#include "framework/HybridDebug.h"
#include "framework/StringExtensions.h"

namespace EnumUtility {
// One name in any case, a decimal number, or several of them with commas between, whose values are joined
// bit by bit. False, with the default value, for anything else.
template <class T>
bool TryParseEnum(std::string_view s, T& result) {
  result = T();
  std::underlying_type_t<T> all = 0;
  for (bool more = true; more;) {
    auto comma = s.find(',');
    std::string_view part = StringExtensions::Trimmed(s.substr(0, comma));
    more = comma != s.npos;
    if (more) s.remove_prefix(comma + 1);

    std::underlying_type_t<T> value = 0;
    auto known = std::ranges::find_if(
        EnumEntries<T>(), [&](auto& e) { return StringExtensions::SameIgnoringCase(e.name, part); });
    if (known != std::ranges::end(EnumEntries<T>())) {
      value = std::underlying_type_t<T>(known->value);
    } else {
      auto [end, error] = std::from_chars(part.data(), part.data() + part.size(), value);
      if (error != std::errc() || end != part.data() + part.size()) return false;
    }
    all = std::underlying_type_t<T>(all | value);
  }
  result = T(all);
  return true;
}
}  // namespace EnumUtility

namespace DictionaryUtils {
// The value stored under the key's text, for an enumerator its name. A missing one is logged and gives the
// default.
template <class Map, class U>
typename Map::mapped_type GetFromDictionary(const Map& dictionary, const U& enumType) {
  std::string key;
  if constexpr (std::is_enum_v<U>)
    key = EnumName(enumType);
  else
    key = fmt::format("{}", enumType);
  if (auto found = dictionary.find(key); found != dictionary.end()) return found->second;
  HybridDebug::Log(DebugLogType::Log, "Unable to find " + key + " in dictionary.");
  return {};
}
// Both may be absent.
template <class Map>
bool Equals(const Map* x, const Map* y) {
  return x == y || (x && y && *x == *y);
}
}  // namespace DictionaryUtils

namespace ExtensionArray {
// The position of the first equal element, or -1.
template <std::ranges::forward_range Array, class T>
int ContainsExtension(const Array& array, const T& element) {
  auto found = std::ranges::find(array, element);
  return found == std::ranges::end(array) ? -1 : int(std::ranges::distance(std::ranges::begin(array), found));
}
}  // namespace ExtensionArray
