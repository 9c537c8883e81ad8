// What the device remembers of the star tournament between two starts, in its preferences: the run whose
// results are still owed, its league and its end, and the run that was claimed last. Each account has its
// own.
#pragma once

#include <cstdint>
#include <string>

namespace TournamentMemory {

// True: until now it was another account's, which gets it back when it returns.
bool SwitchTo(const std::string& user);

// The run whose invitation was seen and whose results weren't claimed, or empty.
std::string UnclaimedRun();
// As above, at the start, by the player's file: another device may have claimed the one that was seen here.
std::string TakeUpUnclaimedRun();
void ForgetUnclaimedRun();

// The id of a claimed run can come back with the server's copy of the map. It must not move the league again.
void NoteClaimed(const std::string& runId);
bool IsClaimed(const std::string& runId);

// Until the device's first account takes part, its league is the one that the device has in the clans'
// tournaments. Whoever has taken part in the lowest league is in that.
bool LeagueIsOpen();
void NoteLeague();  // the run in view is played in the player's present league
// The player's file has come to another league or run since.
bool IsClaimedElsewhere();

std::int64_t FinishDate();  // milliseconds since 1970; what can't be read is long past
void NoteFinishDate(std::int64_t date);

}  // namespace TournamentMemory
