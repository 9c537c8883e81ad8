// Short cuts for whoever tests the backend's features.
#include "developer/DraggableGUI.h"
#include "hosted/gateway/Gateway.h"
#include "platform/LocalSettings.h"

// Always asks for 5 lives, with force set to 1 as in DebugForceDonate.
void GameSparksManager::DebugRequestNow(Done callback) {
  Send(LogEventRequest<"REQUEST_RESOURCES">().Set("resourceType", LIVES).Set("amount", 5).Set("force", 1),
       callback);
}

void GameSparksManager::TesterJoinTournament(Done callback) { TesterJoinTournament(1, callback); }

void GameSparksManager::TesterJoinTournament(int index, Done callback) {
  LogEventRequest<"TESTER_JOIN_TOURNAMENT"> request;
  Send(request.Set("testUserIndex", index).Set("matchmakingPower", m_tournament->GetMatchmakingPower()),
       callback);
}

void GameSparksManager::DebugEndChallenge(ChallengeType type, Done callback) {
  const auto record = GetLocalChallengeData(type);
  // Without a record or an id there is nothing to end: no request goes out and the callback isn't
  // called.
  if (!record || record->id.empty()) return;
  Send(LogEventRequest<"DEBUG_END_CHALLENGE">().Set("challengeId", record->id), [=, this](Reply reply) {
    // The held record still shows the challenge as it was before, so it is read again once the
    // backend has ended it.
    if (ProcessStandardResponse(reply, callback)) GetChallengeData(type);
  });
}

void GameSparksManager::DebugForceDonate(Text requestId, Text messageId, Text lastMessageId,
                                         Text resourceType, int amount, Done callback) {
  // An empty type stands for lives.
  const std::string resource = resourceType.empty() ? LIVES : resourceType;
  Send(Donation(requestId, messageId, lastMessageId, resource, amount).Set("force", 1), callback);
}

void GameSparksManager::CreateTestUser(int index, Result<Text> callback) {
  const std::string name = fmt::format("TestUser{}", index);
  std::string password = LocalSettings::Get("hosted.testUserPassword");
  // The setting may hold a pattern: "pass{0}" with index 7 becomes "pass7". The 3 is the length of
  // "{0}", and only the first one is replaced. Without it, every test user gets the same password.
  if (const auto at = password.find("{0}"); at != password.npos)
    password.replace(at, 3, std::to_string(index));
  const GSRequest registration{
      "Registration", JsonValue::Object({{"displayName", name}, {"userName", name}, {"password", password}})};
  Send(registration, [=, this](Reply reply) {
    const bool success = ProcessStandardResponse(reply);
    // On failure the id is empty, so the callback's second value decides.
    callback(success ? reply.data["userId"].Text() : "", success);
  });
}

void GameSparksManager::OpenDebugTool() { DraggableGUI::FindAndEnable(m_debugToolPath); }
