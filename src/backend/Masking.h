// Takes the secrets out of what is about to be logged: tokens of every kind, and what else logs a player in.
#pragma once

#include <string>
#include <string_view>

namespace Masking {
inline constexpr const char* Mask = "***";

bool IsSecret(std::string_view name);  // of a header, an argument or a member
std::string Url(std::string_view url);
std::string Body(const std::string& body, bool indented);  // what is no JSON stays as it came
// Enough of a device's id to tell two apart, too little to log in with.
inline std::string Shortened(std::string_view id) { return std::string(id.substr(0, 6)) + Mask; }
}  // namespace Masking
