// The server's settings of the star tournament. The ranks are those of the player's league.
#pragma once

#include <cstdint>

enum class StarTournamentResultState { PROMOTED, DEMOTED, NO_CHANGE };

class IStarTournamentConfig {
 public:
  virtual ~IStarTournamentConfig() = default;
  virtual int MinLevel() const = 0;                 // the lowest level number that takes part
  virtual int GetRankToNextLeague() const = 0;      // ranks 1 to this one go up
  virtual int GetRankToPreviousLeague() const = 0;  // so many of the last go down

  // Where a rank leads on a board of so many rows. Rank 0 is no rank.
  StarTournamentResultState ResultOf(std::int64_t rank, std::int64_t rows) const {
    using enum StarTournamentResultState;
    if (rank <= 0) return NO_CHANGE;
    if (rank <= GetRankToNextLeague()) return PROMOTED;
    return rank > rows - GetRankToPreviousLeague() ? DEMOTED : NO_CHANGE;
  }
};
