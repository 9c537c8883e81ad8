// What the two windows for lives between friends share: who may open them, who may be sent a life today, and
// one request to some friends behind the busy overlay.
#pragma once

#include "platform/SocialKit.h"

namespace LifeRequests {

inline constexpr std::size_t Chunk = 50;  // friends in one request at most

bool CanOpen();                             // when not, the player has been told what is missing
bool MaySend(const std::string& friendId);  // a friend gets one life a day
// `done` hears whether it went out; of an error the player has been told. The overlay stays until EndSending.
void Send(AppRequestAction action, std::vector<std::string> friendIds, Callback<bool> done);
void EndSending();

}  // namespace LifeRequests
