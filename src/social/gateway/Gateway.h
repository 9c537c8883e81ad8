// What the gateway's source files have in common.
#pragma once

#include "engine/Prefs.h"
#include "engine/Time.h"
#include "social/GameSparksExtensionMethods.h"
#include "social/GameSparksManager.h"
#include "social/gateway/Requests.h"

namespace Lists = GameSparksExtensionMethods;

inline constexpr int DefaultEntryCount = 50;
inline constexpr const char* ClanTaskKey = "CLAN_TASK";  // the player's private values at the backend
inline constexpr const char* ClanTournamentKey = "LAST_CLAN_TOURNAMENT";

// Nothing of the challenge that a record held before may be taken for the new one's.
inline void Hold(ChallengeData& record, const std::string& id) {
  if (record.id == id) return;
  record.Reset();
  record.id = id;
}

inline auto Donation(const std::string& requestId, const std::string& messageId,
                     const std::string& lastMessageId, const std::string& resourceType, int amount) {
  LogEventRequest<"DONATE_RESOURCES"> request;
  request.Set("resourceRequestId", requestId).Set("resourceType", resourceType).Set("amount", amount);
  return request.Set("messageId", OrNone(messageId)).Set("lastMessageId", OrNone(lastMessageId));
}
