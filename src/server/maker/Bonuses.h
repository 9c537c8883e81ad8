// What the maker gives to one player: bonuses, which the game collects, and commands, which it confirms and
// then carries out. Both leave their lists then. Each is one device's, whose repeat is answered as its first
// request was.
#pragma once

#include "server/Service.h"

namespace server {

inline constexpr int TournamentPrize = 41;  // a type of bonus: the game keeps it until the result is claimed

// The client takes no other goods from a bonus than coins.
Id GiveBonus(Call& c, Id player, int type, int coins, const JsonValue& additionalData = JsonValue::Object());
Id GiveCommand(Call& c, Id player, std::string_view name, int amount);  // "AddCoins", "SetLives" …

}  // namespace server
