// Reads the user id out of a session token. The token is our own, so its signature is not checked.
#pragma once

#include <optional>
#include <string>

namespace JwtExtractor {
// None, with a line logged, when it has none.
std::optional<std::string> ExtractUserId(const std::string& jwt);
}  // namespace JwtExtractor
