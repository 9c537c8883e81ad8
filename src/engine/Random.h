// A source of chance with a seed. The engine has one for looks; rules bring their own.
#pragma once

#include <cstdint>
#include <utility>
#include <vector>

class Random {
 public:
  explicit Random(std::uint64_t seed = 1) : state(seed * 0x9E3779B97F4A7C15ull + 0x1234567ull) {}

  std::uint32_t Next() {
    std::uint64_t z = (state += 0x9E3779B97F4A7C15ull);
    z = (z ^ (z >> 30)) * 0xBF58476D1CE4E5B9ull;
    z = (z ^ (z >> 27)) * 0x94D049BB133111EBull;
    return std::uint32_t((z ^ (z >> 31)) >> 32);
  }
  // Both ends can come.
  int Range(int from, int to) {
    return from + int(std::uint64_t(Next()) * std::uint64_t(to - from + 1) >> 32);
  }
  float Range(float from, float to) { return from + (to - from) * (float(Next() >> 8) / float(0xFFFFFF)); }
  bool Chance(float share) { return Range(0.0f, 1.0f) < share; }
  template <class T>
  T& Pick(std::vector<T>& list) {
    return list[std::size_t(Range(0, int(list.size()) - 1))];
  }
  template <class T>
  const T& Pick(const std::vector<T>& list) {
    return list[std::size_t(Range(0, int(list.size()) - 1))];
  }
  template <class T>
  void Shuffle(std::vector<T>& list) {
    for (std::size_t i = list.size(); i > 1; i--)
      std::swap(list[i - 1], list[std::size_t(Range(0, int(i) - 1))]);
  }

 private:
  std::uint64_t state;
};

// The engine's shared source, for looks and everything that no rule depends on.
Random& Chance();
