// What the gateway's source files have in common.
#pragma once

#include "engine/Prefs.h"
#include "engine/Time.h"
#include "hosted/GameSparksExtensionMethods.h"
#include "hosted/GameSparksManager.h"
#include "hosted/gateway/Requests.h"
#include "platform/Crypto.h"

namespace Lists = GameSparksExtensionMethods;

inline constexpr int DefaultEntryCount = 50;
inline constexpr const char* ClanTaskKey = "CLAN_TASK";  // the player's private values at the backend
inline constexpr const char* ClanTournamentKey = "LAST_CLAN_TOURNAMENT";

// Preferences: the tournament whose claim has begun and not ended, the league that it was played in, and the
// last one that was paid.
inline constexpr const char* ClaimKey = "TOURNAMENT_CLAIM";
inline constexpr const char* ClaimLeagueKey = "TOURNAMENT_CLAIM_LEAGUE";
inline constexpr const char* PaidKey = "LAST_TOURNAMENT_PAID";
inline constexpr ChallengeType ChallengeKinds[] = {ChallengeType::TOURNAMENT, ChallengeType::CLAN_TASK,
                                                   ChallengeType::CLAN_TOURNAMENT, ChallengeType::LINKED};

inline std::string NewRequestId() {
  std::string id;
  for (char byte : Crypto::RandomBytes(16)) id += fmt::format("{:02x}", std::uint8_t(byte));
  return id;
}

// Nothing of the challenge that a record held before may be taken for the new one's.
inline void Hold(ChallengeData& record, const std::string& id) {
  if (record.id == id) return;
  record.Reset();
  record.id = id;
}

inline GSRequest ScorePost(const std::string& eventKey, int score1, int score2, int score3,
                           const std::string& partition, const std::string& challengeId,
                           const std::string& postAsId) {
  LogEventRequest<"POST_TO_LEADERBOARD"> request;
  request.Set("scoreEventKey", eventKey).Set("postAsId", OrNone(postAsId));
  request.Set("score1", score1).Set("score2", score2).Set("score3", score3);
  if (!partition.empty()) request.Set("partition", partition);
  if (!challengeId.empty()) request.Set("challengeId", challengeId);
  return request;
}

inline auto Donation(const std::string& requestId, const std::string& messageId,
                     const std::string& lastMessageId, const std::string& resourceType, int amount) {
  LogEventRequest<"DONATE_RESOURCES"> request;
  request.Set("resourceRequestId", requestId).Set("resourceType", resourceType).Set("amount", amount);
  return request.Set("messageId", OrNone(messageId)).Set("lastMessageId", OrNone(lastMessageId));
}
