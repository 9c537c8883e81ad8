// What other services read of a player's saved progress.
#pragma once

#include "server/Service.h"

namespace server {

// How far somebody has come on the map.
struct Standing {
  int level = 0;  // index of the furthest level, from 0: as many are won
  int cups = 0;

  int Number() const { return level + 1; }  // of that level, as the map shows it
};
Standing StandingOf(Call& c, Id player);

// The next merge has nothing to bring back, even if the game's own word of its new beginning is lost.
void ResetProgress(Call& c, Id player);

}  // namespace server
