// The name under which others see the player (`socialState.userName`). Only the backend keeps it: a game that
// has just started doesn't know it, and it goes with its account. UISetName asks the player for one.
#pragma once

#include "engine/Callback.h"

namespace PlayerName {

// From now on each login fetches the name, and that of another account forgets the former one.
void FollowLogins(const Tracked& owner);

// Asks the backend, unless the name is known. `whenNone`: the backend says that the player has none,
// if need be after the next login.
void Fetch(Callback<> whenNone = {});

}  // namespace PlayerName
