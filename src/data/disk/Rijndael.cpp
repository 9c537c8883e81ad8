#include "data/disk/Rijndael.h"

#include <bit>
#include <stdexcept>

// A block is eight columns of four bytes, the first byte highest. A round puts each byte through a box,
// shifts the rows by 0, 1, 3 and 4 columns, mixes each column and adds the round's key. Box and mixing are
// one look-up a byte.
namespace {

constexpr std::uint8_t Twice(std::uint8_t b) { return std::uint8_t(b << 1 ^ (b & 0x80 ? 0x1B : 0)); }

constexpr std::uint8_t Times(std::uint8_t a, std::uint8_t b) {
  std::uint8_t product = 0;
  for (; b; b >>= 1, a = Twice(a))
    if (b & 1) product ^= a;
  return product;
}

struct Tables {
  std::array<std::uint8_t, 256> box{}, unbox{};
  // Of a byte in the first row, after its box; others are turned.
  std::array<std::uint32_t, 256> mix{}, unmix{};
  std::array<std::uint32_t, 256> unmixOnly{};

  constexpr Tables() {
    // Runs through all numbers p with their inverses q.
    std::uint8_t p = 1, q = 1;
    do {
      p = std::uint8_t(p ^ Twice(p));
      q ^= std::uint8_t(q << 1), q ^= std::uint8_t(q << 2), q ^= std::uint8_t(q << 4);
      if (q & 0x80) q ^= 0x09;
      box[p] = std::uint8_t(q ^ std::rotl(q, 1) ^ std::rotl(q, 2) ^ std::rotl(q, 3) ^ std::rotl(q, 4) ^ 0x63);
    } while (p != 1);
    box[0] = 0x63;
    for (int i = 0; i < 256; i++) unbox[box[std::size_t(i)]] = std::uint8_t(i);
    for (std::size_t i = 0; i < 256; i++) {
      mix[i] = Column(box[i], 2, 1, 1, 3);
      unmix[i] = Column(unbox[i], 14, 9, 13, 11);
      unmixOnly[i] = Column(std::uint8_t(i), 14, 9, 13, 11);
    }
  }
  static constexpr std::uint32_t Column(std::uint8_t b, std::uint8_t k0, std::uint8_t k1, std::uint8_t k2,
                                        std::uint8_t k3) {
    return std::uint32_t(Times(b, k0)) << 24 | std::uint32_t(Times(b, k1)) << 16 |
           std::uint32_t(Times(b, k2)) << 8 | Times(b, k3);
  }
};
constexpr Tables tables;

constexpr int shifts[4] = {0, 1, 3, 4};
using Block = std::array<std::uint32_t, 8>;

std::uint8_t Byte(std::uint32_t column, int row) { return std::uint8_t(column >> (24 - 8 * row)); }

Block Load(const std::uint8_t* bytes) {
  Block b;
  for (std::size_t i = 0; i < 8; i++, bytes += 4)
    b[i] = std::uint32_t(bytes[0]) << 24 | std::uint32_t(bytes[1]) << 16 | std::uint32_t(bytes[2]) << 8 |
           bytes[3];
  return b;
}

void Store(const Block& b, std::uint8_t* bytes) {
  for (auto column : b)
    for (int row = 0; row < 4; row++) *bytes++ = Byte(column, row);
}

// direction: 1 encrypts, 7 (that is -1 of 8 columns) decrypts.
template <int direction, class Keys>
void Work(std::uint8_t* block, const Keys& keys, const std::array<std::uint32_t, 256>& mix,
          const std::array<std::uint8_t, 256>& box) {
  Block b = Load(block), next;
  for (std::size_t i = 0; i < 8; i++) b[i] ^= keys[0][i];
  auto from = [&](std::size_t column, int row) {
    return Byte(b[(column + std::size_t(direction * shifts[row])) % 8], row);
  };
  for (std::size_t round = 1; round + 1 < keys.size(); round++) {
    for (std::size_t i = 0; i < 8; i++)
      next[i] = mix[from(i, 0)] ^ std::rotr(mix[from(i, 1)], 8) ^ std::rotr(mix[from(i, 2)], 16) ^
                std::rotr(mix[from(i, 3)], 24) ^ keys[round][i];
    b = next;
  }
  for (std::size_t i = 0; i < 8; i++) {
    next[i] = keys.back()[i];
    for (int row = 0; row < 4; row++) next[i] ^= std::uint32_t(box[from(i, row)]) << (24 - 8 * row);
  }
  Store(next, block);
}

std::uint32_t Boxed(std::uint32_t column) {
  std::uint32_t result = 0;
  for (int row = 0; row < 4; row++) result = result << 8 | tables.box[Byte(column, row)];
  return result;
}

}  // namespace

Rijndael::Rijndael(std::string_view key) {
  if (key.size() != KeySize) throw std::invalid_argument("a key has 32 bytes");
  encryption[0] = Load(reinterpret_cast<const std::uint8_t*>(key.data()));
  std::uint8_t constant = 1;
  for (std::size_t round = 1; round <= Rounds; round++, constant = Twice(constant)) {
    auto &last = encryption[round - 1], &k = encryption[round];
    k[0] = last[0] ^ Boxed(std::rotl(last[7], 8)) ^ std::uint32_t(constant) << 24;
    for (std::size_t i = 1; i < 8; i++) k[i] = last[i] ^ (i == 4 ? Boxed(k[3]) : k[i - 1]);
  }
  // The same steps backwards; the keys between the first and the last go through the unmixing too.
  for (std::size_t round = 0; round <= Rounds; round++) {
    decryption[round] = encryption[Rounds - round];
    if (round == 0 || round == Rounds) continue;
    for (auto& column : decryption[round]) {
      std::uint32_t unmixed = 0;
      for (int row = 0; row < 4; row++) unmixed ^= std::rotr(tables.unmixOnly[Byte(column, row)], 8 * row);
      column = unmixed;
    }
  }
}

void Rijndael::Encrypt(std::uint8_t* block) const { Work<1>(block, encryption, tables.mix, tables.box); }
void Rijndael::Decrypt(std::uint8_t* block) const { Work<7>(block, decryption, tables.unmix, tables.unbox); }
