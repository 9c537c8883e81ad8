// The preference store: small settings by key. A set value is on the disk at the end of the frame, whole or
// not at all, whatever happens to the process; nothing needs to be flushed or closed.
#pragma once

#include <string>
#include <string_view>

namespace Prefs {
// A missing key, and one that holds another type, gives the default.
int GetInt(std::string_view key, int fallback = 0);
float GetFloat(std::string_view key, float fallback = 0);
std::string GetString(std::string_view key, std::string fallback = {});
bool HasKey(std::string_view key);
void SetInt(std::string_view key, int value);
void SetFloat(std::string_view key, float value);
void SetString(std::string_view key, std::string_view value);
void DeleteKey(std::string_view key);
void DeleteAll();
bool Flush();  // now, for who must know that it is there before going on; false: it found no room
}  // namespace Prefs
