// Clans and their chat, as the other hosted services and the invented players use them. Whoever acts is the
// call's player, real or invented.
#pragma once

#include "server/hosted/Hosted.h"

namespace server::hosted {

inline constexpr int MostMembers = 50;
inline constexpr Moment Week = 7 * Day;  // helps are counted by it
enum Role { MEMBER, PROMOTED, MASTER };

Id ClanOf(Call& c, Id player);                // 0: none
Id OwnClan(Call& c);                          // the caller's; refused without one
std::vector<Id> MembersOf(Call& c, Id clan);  // by rising id: the invented ones first
std::int64_t ScoreOfClan(Call& c, Id clan);

// The key of the error that keeps a player out, or null.
const char* Obstacle(Call& c, Id clan, Id player);
// Where there is no obstacle: joins an open clan (true), or asks a closed one.
bool Knock(Call& c, Id clan);
void AnswerJoinRequest(Call& c, Id clan, Id player, bool welcome);

// ---- Chat. Lines are pushed to all members.
Id Say(Call& c, Id clan, Id sender, const std::string& text, Id request = 0);
// A line that only the server can write: Command("JOINED", name). No field can shift the others.
std::string Command(std::string_view word, std::initializer_list<std::string> fields);
void Unsay(Call& c, Id clan, Id line);
// The caller has taken a name, for which games ask after the joining: the clan is told of the joining anew.
void Reintroduce(Call& c, const std::string& formerName);
void AskForLives(Call& c, Id clan, int amount);
const char* GiveLives(Call& c, Id request, int amount, bool forced = false);  // the key of an error, or null
void WithdrawRequestForLives(Call& c, Id player);

// ---- The invented players' part: see Neighbourhood.cpp.
void FoundInventedClans(Call& c);
std::vector<Id> SomeInventedClans(Call& c, Id occasion, int count);  // that have no real member
void NoticeNewMember(Call& c, Id clan, Id player);
void NoticeJoinRequest(Call& c, Id clan, Id player);
void NoticeRequestForLives(Call& c, Id clan, Id request, int amount);
void NoticeGift(Call& c, Id clan, Id receiver);

}  // namespace server::hosted
