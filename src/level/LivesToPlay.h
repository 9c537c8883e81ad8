// What a level costs in lives or energy, and the missing life that is for sale, by the settings of the moment.
#pragma once

struct LivesToPlay {
  static LivesToPlay Now();

  bool energy = false;  // lives are called so
  bool free = false;    // as the first levels are
  bool unlimited = false;
  bool enough = false;
  int needed = 1;
  bool soldSingly = false;  // `amount` of them for `cost` coins; else the lives store sells a refill
  int cost = 0, amount = 0;
  bool operator==(const LivesToPlay&) const = default;
};
