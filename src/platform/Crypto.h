// What the game uses of the outside crypto library. Bytes are held in strings. Any thread.
#pragma once

#include <string>
#include <string_view>

namespace Crypto {
std::string RandomBytes(std::size_t count);  // of the system's cryptographic source
// PBKDF2 with HMAC-SHA1.
std::string DeriveKey(std::string_view password, std::string_view salt, int iterations, std::size_t length);
}  // namespace Crypto
