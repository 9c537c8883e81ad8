// The server's settings of the star tournament.
#pragma once

class IStarTournamentConfig {
 public:
  virtual ~IStarTournamentConfig() = default;
  virtual int MinLevel() const = 0;  // the lowest level number that takes part
};
