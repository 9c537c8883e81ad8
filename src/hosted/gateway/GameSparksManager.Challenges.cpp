// What all kinds of challenges share: the periodic check, joining, reading, and the backend's pushed news.
#include "hosted/gateway/Gateway.h"

using enum ChallengeType;

namespace {
constexpr double JoinLockSeconds = 10;
}  // namespace

void GameSparksManager::CheckServerState() {
  const auto& rules = ServerRules();
  for (ChallengeType kind : ChallengeKinds) {
    if (!rules.AutoCheck(kind) || m_playerLevel < rules.GetMinLevel(kind) || !IsDataReady(kind)) continue;
    if (HasChallenge(kind))
      CheckChallengeState(kind);
    else if (rules.AutoJoin(kind) && !m_disabledChallenges.contains(kind))
      JoinChallenge(kind);
  }
}

bool GameSparksManager::IsDataReady(ChallengeType type) const {
  if (!m_hasPlayerData) return false;
  if (type == TOURNAMENT) return !m_isGettingTournament;
  if (type == CLAN_TASK || type == CLAN_TOURNAMENT) return HasClanData();
  return true;
}

bool GameSparksManager::HasChallenge(ChallengeType type) const {
  const auto record = GetLocalChallengeData(type);
  return ServerRules().IsUsed(type) && record && record->HasTournament();
}

// There may be such a challenge, but the gateway can't tell yet whether it runs.
bool GameSparksManager::IsUnread(ChallengeType type) const {
  const auto record = GetLocalChallengeData(type);
  if (record && !record->id.empty()) return record->state == ChallengeState::NONE;
  return !m_hasPlayerData || (type != TOURNAMENT && HasClan() && !isClanRead);
}

// Nothing but this check would repeat a first read that has failed.
void GameSparksManager::CheckChallengeState(ChallengeType type) {
  if (type != CLAN_TOURNAMENT && IsUnread(type)) return GetChallengeData(type);
  if (type == TOURNAMENT) CheckTournamentState();
  if (type == CLAN_TOURNAMENT) CheckClanTournamentState();
}

void GameSparksManager::JoinChallenge(ChallengeType type) {
  if (type == TOURNAMENT) JoinTournament();
  if (type == CLAN_TASK) CreateClanTask();
  if (type == CLAN_TOURNAMENT) JoinClanTournament();
}

bool GameSparksManager::CheckCanJoinChallenge(Result<Text> callback) {
  if (m_isJoining && Time::Real() < m_joiningTimeout) {
    callback({}, false);
    return false;
  }
  m_isJoining = true;
  m_joiningTimeout = Time::Real() + JoinLockSeconds;
  return true;
}

// The id of the challenge joined, which its record now holds; empty when there is none.
std::string GameSparksManager::TakeJoinReply(Reply reply, ChallengeType type) {
  if (reply.Errors().Has("FEATURE_DISABLED")) m_disabledChallenges.insert(type);
  const bool success = ProcessStandardResponse(reply);
  if (reply.MayBeDone()) type == TOURNAMENT ? GetPlayerData() : GetMyClan();  // they name what was joined
  if (!success) return {};
  std::string id = reply.ScriptData()["challengeId"].Text();
  if (auto record = GetLocalChallengeData(type); record && !id.empty()) Hold(*record, id);
  return id;
}

std::shared_ptr<ChallengeData> GameSparksManager::GetLocalChallengeData(ChallengeType type) const {
  if (type == TOURNAMENT) return m_tournament;
  if (!m_clan) return nullptr;
  if (type == CLAN_TASK) return m_clan->clanTask;
  if (type == CLAN_TOURNAMENT) return m_clan->clanTournament;
  if (type == LINKED) return m_clan->linkedTournament;
  return nullptr;
}

void GameSparksManager::GetChallengeData(ChallengeType type) {
  if (type == TOURNAMENT) GetTournament();
  if (type == CLAN_TASK) GetClanTask();
  if (type == CLAN_TOURNAMENT) GetClanTournament();
  if (type == LINKED) GetLinkedTournament();
}

// Asks for the held challenge of a kind. `held` is false when the reply comes after the player has moved on.
void GameSparksManager::ReadChallenge(ChallengeType type, std::int64_t lastEvent,
                                      std::function<void(Reply, bool held)> handler) {
  const std::string id = GetLocalChallengeData(type)->id;
  const int pushes = GetLocalChallengeData(type)->pushes;
  Send(LogEventRequest<"GET_CHALLENGE_DATA">().Set("challengeId", id).Set("lastEvent", lastEvent),
       [=, this](Reply reply) {
         const auto record = GetLocalChallengeData(type);
         const bool held = record && record->id == id;
         handler(reply, held);
         // A push that has overtaken the reply may have been the newer of the two, and the last one.
         if (held && record->pushes != pushes && !reply.HasErrors()) GetChallengeData(type);
       });
}

template <class T>
void GameSparksManager::GetChallengeById(Text challengeId,
                                         Callback<std::shared_ptr<T>, bool, bool> callback) {
  if (challengeId.empty()) return callback(nullptr, false, false);
  Send(LogEventRequest<"GET_CHALLENGE_DATA">().Set("challengeId", challengeId).Set("lastEvent", 0),
       [=, this](Reply reply) {
         if (!ProcessStandardResponse(reply)) return callback(nullptr, reply.Errors().Has("NO_DATA"), false);
         auto record = std::make_shared<T>(Context());
         record->id = challengeId;
         record->Parse(reply.ScriptData());
         record->rank = Lists::GetMyRank(record->leaderboard);
         callback(record, false, true);
       });
}
template void GameSparksManager::GetChallengeById(Text, Callback<std::shared_ptr<ClanTaskData>, bool, bool>);
template void GameSparksManager::GetChallengeById(Text,
                                                  Callback<std::shared_ptr<ClanTournamentData>, bool, bool>);
template void GameSparksManager::GetChallengeById(
    Text, Callback<std::shared_ptr<LinkedTournamentData>, bool, bool>);

// ---- Pushed messages

void GameSparksManager::NotePush(Text challengeId) {
  for (ChallengeType kind : ChallengeKinds)
    if (auto record = GetLocalChallengeData(kind); record && record->id == challengeId) record->pushes++;
}

void GameSparksManager::GSMessageToChallengeData(const GSData& data, ChallengeData& challenge,
                                                 std::function<void()> callback) {
  const GSData& told = data["challenge"];
  if (challenge.id.empty() || told["challengeId"].Text() != challenge.id) return;
  if (!data["leaderboardData"].IsArray()) return;
  if (challenge.state == ChallengeState::NONE) return;  // only its first read brings dates and members
  const LeaderboardRows rows = GSDataListToLeaderboard(data["leaderboardData"]);
  challenge.realPlayerCount = std::max(challenge.realPlayerCount, int(rows.size()));
  challenge.lastEvent = ServerTime();
  challenge.state = StringToState(told["state"].Text());
  Lists::Merge(challenge.leaderboard, rows, true);
  Lists::RecalculateRanking(challenge.leaderboard);
  challenge.Refresh();
  if (callback) callback();
}

void GameSparksManager::OnChallengeStartedMessage(const GSData& message) {
  const std::string code = message["challenge"]["shortCode"].Text();
  const std::string id = message["challenge"]["challengeId"].Text();
  if (code == EnumName(TOURNAMENT)) {
    if (id == m_tournament->id) GetTournament();
    OnTournamentStarted();
  } else if (code == EnumName(CLAN_TASK)) {
    // A task that another member began is known only from the clan's record.
    if (m_clan && id == m_clan->clanTask->id)
      GetClanTask();
    else if (HasClan())
      GetMyClan();
    OnClanTaskStarted();
  }
}

void GameSparksManager::OnChallengeChangedMessage(const GSData& message) {
  const std::string code = message["challenge"]["shortCode"].Text();
  const std::string id = message["challenge"]["challengeId"].Text();
  NotePush(id);
  if (code == EnumName(TOURNAMENT)) {
    GSMessageToChallengeData(message, *m_tournament, [this] { OnTournamentChanged(); });
  } else if (code == EnumName(CLAN_TASK) && m_clan && !id.empty()) {
    const bool runs = StringToState(message["challenge"]["state"].Text()) == ChallengeState::RUNNING;
    if (const auto task = m_clan->clanTask; id == task->id)
      GSMessageToChallengeData(message, *task, [this] { OnClanTaskChanged(); });
    else if (id == m_clan->linkedTournament->id)
      OnLinkedTournamentChanged(message);
    else if (runs && isClanRead)
      GetMyClan();  // another member has entered the clan for the next one while the last is still held here
  }
}

void GameSparksManager::OnChallengeDrawnMessage(const GSData& message) {
  if (message["challenge"]["shortCode"].Text() != EnumName(CLAN_TASK)) return;
  const std::string id = message["challenge"]["challengeId"].Text();
  NotePush(id);
  if (m_clan && m_clan->clanTask->id == id) m_clan->clanTask->state = ChallengeState::COMPLETE;
  OnClanTaskChanged();
}

void GameSparksManager::OnTaskCompleteMessage(const GSData& message) {
  OnTaskComplete(message["challengeId"].Text());
}
