// The leagues of the star tournament, lowest first. Stored and sent by name.
#pragma once

enum class StarTournamentLeagues {
  TOURNAMENT_WOOD,
  TOURNAMENT_BRONZE,
  TOURNAMENT_SILVER,
  TOURNAMENT_GOLD,
  TOURNAMENT_SAPPHIRE,
  TOURNAMENT_RUBY,
  TOURNAMENT_DIAMOND,
};
