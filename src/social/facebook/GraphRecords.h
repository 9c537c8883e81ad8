// What the social network tells of the player and the friends. Members that are missing, or of another kind,
// read as empty: one odd friend must not cost the whole list.
#pragma once

#include <string>
#include <string_view>
#include <vector>

class JsonValue;

struct FUserData {
  static FUserData Read(const JsonValue& user);

  std::string id, name, imageURL;
};

struct FUsersRoot : FUserData {
  static FUsersRoot Read(const JsonValue& reply);

  std::vector<FUserData> friends;
};

// Names may come with their escapes written out once more. "\uXXXX" becomes its character; any other
// backslash stays.
std::string UnescapeName(std::string_view name);
