#include "platform/Crypto.h"

#include <openssl/evp.h>
#include <openssl/rand.h>

#include <memory>
#include <stdexcept>

namespace {
unsigned char* Bytes(std::string& s) { return reinterpret_cast<unsigned char*>(s.data()); }
const unsigned char* Bytes(std::string_view s) { return reinterpret_cast<const unsigned char*>(s.data()); }

std::string Aes256Cbc(std::string_view input, std::string_view key, std::string_view vector, bool encrypt) {
  if (key.size() != 32 || vector.size() != 16)
    throw std::invalid_argument("the key or its vector has a wrong size");
  const std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> context(EVP_CIPHER_CTX_new(),
                                                                                EVP_CIPHER_CTX_free);
  std::string output(input.size() + vector.size(), '\0');
  int most = 0, rest = 0;
  if (EVP_CipherInit_ex(context.get(), EVP_aes_256_cbc(), nullptr, Bytes(key), Bytes(vector), encrypt) != 1 ||
      EVP_CipherUpdate(context.get(), Bytes(output), &most, Bytes(input), int(input.size())) != 1 ||
      EVP_CipherFinal_ex(context.get(), Bytes(output) + most, &rest) != 1)
    throw std::runtime_error(encrypt ? "it can't be encrypted" : "it can't be decrypted with this key");
  output.resize(std::size_t(most + rest));
  return output;
}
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

std::string Crypto::EncryptAes256Cbc(std::string_view plain, std::string_view key, std::string_view vector) {
  return Aes256Cbc(plain, key, vector, true);
}

std::string Crypto::DecryptAes256Cbc(std::string_view cipher, std::string_view key, std::string_view vector) {
  return Aes256Cbc(cipher, key, vector, false);
}
