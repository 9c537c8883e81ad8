#include "platform/Crypto.h"

#include <openssl/evp.h>
#include <openssl/rand.h>

#include <stdexcept>

namespace {
unsigned char* Bytes(std::string& s) { return reinterpret_cast<unsigned char*>(s.data()); }
const unsigned char* Bytes(std::string_view s) { return reinterpret_cast<const unsigned char*>(s.data()); }
}  // namespace

std::string Crypto::RandomBytes(std::size_t count) {
  std::string bytes(count, '\0');
  if (RAND_bytes(Bytes(bytes), int(count)) != 1) throw std::runtime_error("the system has no random bytes");
  return bytes;
}

std::string Crypto::DeriveKey(std::string_view password, std::string_view salt, int iterations,
                              std::size_t length) {
  std::string key(length, '\0');
  if (PKCS5_PBKDF2_HMAC_SHA1(password.data(), int(password.size()), Bytes(salt), int(salt.size()), iterations,
                             int(length), Bytes(key)) != 1)
    throw std::runtime_error("no key could be derived");
  return key;
}
