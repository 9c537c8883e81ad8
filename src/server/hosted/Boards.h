// Ranked lists, of whatever they are.
#pragma once

#include <array>

#include "server/hosted/Hosted.h"

namespace server::hosted {

struct Row {
  Id who = 0;   // a player; on the board of all clans, the clan
  Id clan = 0;  // for which the row stands; 0: whichever its player is in
  std::array<std::int64_t, 3> scores{};
};
using Board = std::vector<Row>;

void Rank(Board& board);  // best first; equal rows keep their order
// The rows from one place (from 0) on, as clients read them.
JsonValue Told(Call& c, const Board& board, std::int64_t from, std::int64_t count);

}  // namespace server::hosted
