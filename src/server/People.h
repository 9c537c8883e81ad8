// Who is who, for all services of both backends. A person has one id: a device that gives the same key to the
// maker's registration (its guid) and to the hosted one (its device key) is the same player to both.
// The table: players(id, name, country), both texts empty until somebody tells them.
#pragma once

#include "server/Service.h"

namespace server {

// For a clan, a challenge, a message, a bonus …: rising, and never that of a player or a neighbour.
Id NewId(Call& c);
// A new one, whose id follows from the seed where that is free.
Id NewPlayer(Call& c, std::string_view seed);
// Made at first sight. The id follows from the key, so a lost file makes no new player.
Id PlayerOfDevice(Call& c, std::string_view key);

std::string NewToken();  // 128 random bits
// The token that routes want in the header "sessionToken".
std::string OpenSession(Call& c, Id player, Moment lasting);
std::optional<Id> PlayerOfSession(Call& c, std::string_view token);

struct Person {
  std::string name, country;
};
Person PersonOf(Call& c, Id id);  // a player or a neighbour; empty for anything else

}  // namespace server
