#include "social/facebook/GraphRecords.h"

#include <charconv>

#include "framework/Json.h"
#include "framework/Unicode.h"

std::string UnescapeName(std::string_view name) {
  constexpr std::size_t Escape = 6;
  std::string plain;
  std::u16string units;  // of escapes in a row: two may make one character
  while (!name.empty()) {
    std::uint16_t unit = 0;
    if (name.size() >= Escape && name.starts_with("\\u") &&
        std::from_chars(name.data() + 2, name.data() + Escape, unit, 16).ptr == name.data() + Escape &&
        unit >= ' ') {
      units += char16_t(unit);
      name.remove_prefix(Escape);
    } else {
      plain += ToUtf8(std::exchange(units, {})) + name.front();
      name.remove_prefix(1);
    }
  }
  return plain + ToUtf8(units);
}

FUserData FUserData::Read(const JsonValue& user) {
  FUserData read{user["id"].Text(), UnescapeName(user["name"].Text()), user["picture"]["data"]["url"].Text()};
  std::erase(read.imageURL, '\\');
  return read;
}

FUsersRoot FUsersRoot::Read(const JsonValue& reply) {
  FUsersRoot root{FUserData::Read(reply), {}};
  for (auto& user : reply["friends"]["data"].Items()) root.friends.push_back(FUserData::Read(user));
  return root;
}
