// The star tournaments of the leagues.
#pragma once

class IStarTournamentManager {
 public:
  virtual ~IStarTournamentManager() = default;
  virtual void Init() = 0;  // at the start: shows the results of one that has ended
};
