// Bytes as one line of letters, digits, "+" and "/", padded with "=".
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace Base64 {
std::string Encode(std::string_view bytes);
// White space is skipped; none for anything else that does not belong there.
std::optional<std::string> Decode(std::string_view text);
}  // namespace Base64
