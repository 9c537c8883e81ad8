// The text of a random GUID: "0f8fad5b-d9cb-469f-a165-70867728950e". The caller brings the chance, and so
// decides whether two runs with one seed draw the same, and whether anybody could guess it.
#pragma once

#include <fmt/core.h>

#include <array>
#include <cstdint>
#include <string>

using GuidBits = std::array<std::uint32_t, 4>;

inline std::string GuidText(const GuidBits& random) {
  const auto [a, b, c, d] = random;
  return fmt::format("{:08x}-{:04x}-4{:03x}-{:04x}-{:04x}{:08x}", a, b >> 16, b & 0xFFF,
                     (c >> 16 & 0x3FFF) | 0x8000, c & 0xFFFF, d);
}
