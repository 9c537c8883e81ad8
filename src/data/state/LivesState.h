// The player's lives. The main manager lets them grow back, by UTC: a flight takes no hour of them and gives none.
// Main thread only.
#pragma once

#include <cstdint>

struct LivesState {
  int lives = 5;
  std::int64_t livesNextLifeRestoreTime = 0;  // 0: none is missing
  std::int64_t livesNextLifeRemainingTime = 0;
  std::int64_t livesInfiniteRemainingTime = 0;
};

extern LivesState livesState;
