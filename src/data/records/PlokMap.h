// The player's place on the map, with the totals and the league.
#pragma once

#include "data/records/Record.h"

struct PlokMap : ProgressRecord {
  int cp = 0;                 // cups
  int lv = 0;                 // the level reached, from 0
  int sc = 0;                 // score of all levels
  int st = 0;                 // stars of all levels
  std::string fbtmsp;         // game clock when a level result was last saved, as decimal text
  std::string currentLeague;  // name of a StarTournamentLeagues
  std::string previousLeagueID;
  std::string starTournamentFinishDateTime;
  bool hatTrickSeen = false;
  int hatTrickItems = 0;
  // Unix seconds at which the player's game last changed them. 0: never, or an older version of it did.
  std::int64_t leagueTime = 0, previousLeagueTime = 0, hatTrickTime = 0;

  PlokMap Merge(std::int64_t localVersion, std::int64_t serverVersion, const PlokMap& server) const;
  void Reset();
  void Bind(auto& f) {
    f("cp", cp)("lv", lv)("sc", sc)("st", st)("fbtmsp", fbtmsp)("currentLeague", currentLeague);
    f("previousLeagueID", previousLeagueID)("starTournamentFinishDateTime", starTournamentFinishDateTime);
    f("hatTrickSeen", hatTrickSeen)("hatTrickItems", hatTrickItems)("versionData", versionData);
    f("leagueTime", leagueTime)("previousLeagueTime", previousLeagueTime)("hatTrickTime", hatTrickTime);
    BaseClientServerStoredData::Bind(f);
  }
};
