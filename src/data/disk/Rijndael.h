// The Rijndael cipher with blocks and keys of 256 bits, which is not AES: that one has blocks of 128 bits,
// and so have the libraries. One block at a time; how blocks hang together is the caller's matter.
#pragma once

#include <array>
#include <cstdint>
#include <string_view>

class Rijndael {
 public:
  static constexpr std::size_t BlockSize = 32, KeySize = 32;

  explicit Rijndael(std::string_view key);  // KeySize bytes
  void Encrypt(std::uint8_t* block) const;
  void Decrypt(std::uint8_t* block) const;

 private:
  static constexpr int Rounds = 14, Columns = 8;
  using Keys = std::array<std::array<std::uint32_t, Columns>, Rounds + 1>;
  Keys encryption, decryption;
};
