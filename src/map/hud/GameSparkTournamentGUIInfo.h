// What the player last saw of the star tournament: which one, when, and with what rank and score. It is read
// from the settings once a run and account, and outlasts the map's scene.
#pragma once

#include <cstdint>
#include <string>

class GameSparkTournamentGUIInfo {
 public:
  static GameSparkTournamentGUIInfo& Get();

  GameSparkTournamentGUIInfo();

  // The one whose invitation was shown. It is shared with the game's `previousLeagueID`.
  std::string LastTournamentSeen() const;
  void StoreTournament(const std::string& id);
  void StoreStanding();  // the three below

  std::int64_t LastTournamentSeenTime = 0;  // milliseconds since 1970
  int lastRank = 0, lastScore = 0;

 private:
  std::string user;  // whose it is
};
