#include "events/dash/DashEventPersistentStateHandler.h"

#include "data/PlokPlayerProgress.h"
#include "data/records/DashEvents.h"
#include "engine/Prefs.h"
#include "events/PlokDashTournamentEvent.h"
#include "shell/MainManager.h"

static constexpr std::string_view LastRacerKey = "dashRacer";

static DashEventsStoredData& Stored() { return *MainManager::userProgress().DashEventsData(); }

std::string DashEventPersistentStateHandler::JoinedTournament() {
  return Stored().joinedTournament.value_or("");
}

void DashEventPersistentStateHandler::SetJoinedTournament(std::optional<std::string> id) {
  if (std::exchange(Stored().joinedTournament, id) != id) MainManager::userProgress().SaveDash();
}

void DashEventPersistentStateHandler::Forget() {
  Stored().Reset();
  SetJoinedTournament({});
}

std::string DashEventPersistentStateHandler::LastRacer() { return Prefs::GetString(LastRacerKey); }

void DashEventPersistentStateHandler::SetLastRacer(const std::string& userId) {
  Prefs::SetString(LastRacerKey, userId);
}

void DashEventPersistentStateHandler::Follow(const std::string& raceId,
                                             const PlokDashTournamentEvent& board) {
  bucketKey = fmt::format("{}_{}", raceId, board.bucket);
  claimingKey = "dashClaiming_" + board.user.userId;
}

std::optional<int> DashEventPersistentStateHandler::CurrentCompletedLevel() const {
  const auto& races = Stored().storedEventStoredDatas;
  const auto race = races.find(bucketKey);
  return race == races.end() ? std::nullopt : race->second.level;
}

void DashEventPersistentStateHandler::SetCurrentCompletedLevel(int level) {
  auto& stored = Stored().Get(bucketKey).level;
  stored = std::max(stored.value_or(level), level);
  MainManager::userProgress().SaveDash();
}

// The mark stays on this device. In the shared record it would come back with a merge, and pay again.
bool DashEventPersistentStateHandler::Claiming() const {
  return !bucketKey.empty() && Prefs::GetString(claimingKey) == bucketKey;
}

void DashEventPersistentStateHandler::SetClaiming(bool claiming) {
  if (!claiming) return Prefs::DeleteKey(claimingKey);
  Prefs::SetString(claimingKey, bucketKey);
  Prefs::Flush();
}
