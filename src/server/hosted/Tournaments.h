// What the other hosted services ask of the challenges.
#pragma once

#include "server/hosted/Boards.h"

namespace server::hosted {

// All for the calling player.
Board BoardOfChallenge(Call& c, Id challenge);  // refused unless they or their clan take part
void PostToChallenge(Call& c);
void ConcludeReachedTask(Call& c);
void TellOfChangedBoards(Call& c);  // pushes what has changed since they were last told

// Adds the ids of the clan's task and tournament to its record, unless they are over.
void NameChallengesOfClan(Call& c, Id clan, JsonValue& record);

}  // namespace server::hosted
