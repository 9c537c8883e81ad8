// Who goes up and down between the leagues of the star tournament.
#pragma once

#include "data/records/Record.h"

struct LeaguesData {
  std::string contestTag;        // a name of StarTournamentLeagues, in any letter case
  int rankToNextLeague = 0;      // ranks 1 to this one go up
  int rankToPreviousLeague = 0;  // so many of the last go down
  void Bind(auto& f) {
    f("contestTag", contestTag)("rankToNextLeague", rankToNextLeague)("rankToPreviousLeague",
                                                                      rankToPreviousLeague);
  }
};

struct StarTournamentJson : ConfigurationRecord {
  int minLevel = 0;  // level number from which the tournament shows
  std::vector<LeaguesData> leagues;

  bool IsConsumable() const { return !leagues.empty(); }
  // Leagues are themselves and equal no others, so a record read anew is always news.
  bool operator==(const StarTournamentJson& o) const {
    return ConfigurationRecord::operator==(o) && minLevel == o.minLevel && leagues.data() == o.leagues.data();
  }
  void Bind(auto& f) {
    f("minLevel", minLevel)("leagues", leagues)("versionData", versionData)("segmentId", segmentId);
  }
};
