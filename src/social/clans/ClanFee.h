// The coins for a new clan are taken once the backend has made it. Its answer may be lost, or the game ended
// before it comes, so the fee is written down with the request and settled when the outcome is known.
#pragma once

namespace ClanFee {

void Note(int coins);  // a clan is about to be asked for
void Pay();            // it was made; nothing happens when no fee is noted, or it is another player's
void Drop();           // it wasn't
void Settle();         // by the own clan's record, once there is one: its leader has founded it

}  // namespace ClanFee
