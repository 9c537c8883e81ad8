// What the game uses of the outside crypto library. Bytes are held in strings. Any thread.
#pragma once

#include <string>
#include <string_view>

namespace Crypto {
std::string RandomBytes(std::size_t count);  // of the system's cryptographic source
// PBKDF2 with HMAC-SHA1.
std::string DeriveKey(std::string_view password, std::string_view salt, int iterations, std::size_t length);
// With PKCS7 padding; a key of 32 bytes, a vector of 16. Both throw, the second also for what another key
// wrote.
std::string EncryptAes256Cbc(std::string_view plain, std::string_view key, std::string_view vector);
std::string DecryptAes256Cbc(std::string_view cipher, std::string_view key, std::string_view vector);
}  // namespace Crypto
