// What all kinds of challenges share: the periodic check, posting points, the points that wait on the device
// while it is offline, and the backend's pushed news.
#include "social/gateway/Gateway.h"

using enum ChallengeType;

namespace {
constexpr ChallengeType Kinds[] = {TOURNAMENT, CLAN_TASK, CLAN_TOURNAMENT, LINKED};
constexpr double JoinLockSeconds = 10;
}  // namespace

void GameSparksManager::CheckServerState() {
  const auto& rules = ServerRules();
  for (ChallengeType kind : Kinds) {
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

void GameSparksManager::CheckChallengeState(ChallengeType type) {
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
  if (!ProcessStandardResponse(reply)) return {};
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
  Send(LogEventRequest<"GET_CHALLENGE_DATA">().Set("challengeId", id).Set("lastEvent", lastEvent),
       [=, this](Reply reply) {
         const auto record = GetLocalChallengeData(type);
         handler(reply, record && record->id == id);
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

// ---- Points

void GameSparksManager::PostToAllChallenges(int points) {
  if (!IsConnected()) {
    for (ChallengeType kind : Kinds)
      if (ServerRules().CanCachePoints(kind))
        CacheOfflineChallengePoints(points, Prefs::GetString(Key(kind, "ID")),
                                    Prefs::GetString(Key(kind, "POST_AS")), kind);
    return;
  }
  if (m_tournament->IsRunning()) PostToTournament(points);
  if (m_clan && m_clan->clanTask->IsRunning()) PostToClanTask(points);
  if (m_clan && m_clan->clanTournament->IsRunning()) PostToClanTournament(points);
}

void GameSparksManager::PostToChallenge(int points, Text challengeId, ChallengeType type, Done callback) {
  PostToChallenge(points, challengeId, {}, type, callback);
}

void GameSparksManager::PostToChallenge(int points, Text challengeId, Text postAsId, ChallengeType type,
                                        Done callback) {
  if (auto record = GetLocalChallengeData(type)) record->PreAddPoints(points);
  auto posted = [=, this](bool success) {
    if (success)
      StoreChallengeIdOnServerIfNecessary(type, challengeId);
    else if (ServerRules().CanCachePoints(type))
      CacheOfflineChallengePoints(points, challengeId, postAsId, type);
    callback(success);
  };
  PostToLeaderboard("POST_TO_CHALLENGE", points, 0, 0, "NONE", challengeId, postAsId, {*this, posted});
}

void GameSparksManager::CacheOfflineChallengePoints(int points, Text challengeId, Text postAsId,
                                                    ChallengeType type) {
  if (points < 1 || challengeId.empty()) return;
  const bool same = Prefs::GetString(Key(type, "ID")) == challengeId;
  const int waiting = same ? Prefs::GetInt(Key(type, "POINTS")) : 0;
  Prefs::SetString(Key(type, "ID"), challengeId);
  if (!postAsId.empty()) Prefs::SetString(Key(type, "POST_AS"), postAsId);
  Prefs::SetInt(Key(type, "POINTS"), waiting + points);
}

void GameSparksManager::PostOfflineChallengePoints(Text challengeId, ChallengeType type) {
  if (challengeId.empty() || !ServerRules().CanCachePoints(type)) return;
  const int points = Prefs::GetInt(Key(type, "POINTS"));
  if (points <= 0 || Prefs::GetString(Key(type, "ID")) != challengeId) return;
  Prefs::DeleteKey(Key(type, "POINTS"));
  if (auto record = GetLocalChallengeData(type); record && record->IsRunning())
    PostToChallenge(points, challengeId, Prefs::GetString(Key(type, "POST_AS")), type);
}

void GameSparksManager::CacheChallengeIds() {
  for (ChallengeType kind : Kinds) {
    if (!ServerRules().CanCachePoints(kind) || !HasChallenge(kind)) continue;
    const auto record = GetLocalChallengeData(kind);
    if (!record->IsRunning()) continue;
    const std::string before = Prefs::GetString(Key(kind, "ID"));
    Prefs::SetString(Key(kind, "ID"), record->id);
    if (!record->postAsId.empty()) Prefs::SetString(Key(kind, "POST_AS"), record->postAsId);
    if (!before.empty() && before != record->id) Prefs::DeleteKey(Key(kind, "POINTS"));
  }
}

// The backend remembers where the player has points, so that the end can be seen on any later day.
void GameSparksManager::StoreChallengeIdOnServerIfNecessary(ChallengeType type, Text challengeId) {
  auto store = [this](std::string GameSparksManager::*marker, const char* key, Text value) {
    if (!(this->*marker).empty()) return;
    SetPrivateData(key, value, {*this, [=, this](bool success) {
                                  if (success) this->*marker = value;
                                }});
  };
  if (type == CLAN_TASK) store(&GameSparksManager::m_lastClanTask, ClanTaskKey, challengeId);
  if (type == CLAN_TOURNAMENT && m_clan)
    store(&GameSparksManager::m_lastClanTournament, ClanTournamentKey,
          challengeId + "_" + m_clan->linkedTournament->id);
}

// ---- Pushed messages

void GameSparksManager::GSMessageToChallengeData(const GSData& data, ChallengeData& challenge,
                                                 std::function<void()> callback) {
  const GSData& told = data["challenge"];
  if (challenge.id.empty() || told["challengeId"].Text() != challenge.id) return;
  if (!data["leaderboardData"].IsArray()) return;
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
  if (code == EnumName(TOURNAMENT)) {
    // Before its first read a record has no dates, and would be taken for over.
    if (m_tournament->state != ChallengeState::NONE)
      GSMessageToChallengeData(message, *m_tournament, [this] { OnTournamentChanged(); });
  } else if (code == EnumName(CLAN_TASK) && m_clan && !id.empty()) {
    if (const auto task = m_clan->clanTask; id == task->id)
      GSMessageToChallengeData(message, *task, [this] { OnClanTaskChanged(); });
    else if (id == m_clan->linkedTournament->id)
      OnLinkedTournamentChanged(message);
  }
}

void GameSparksManager::OnChallengeDrawnMessage(const GSData& message) {
  if (message["challenge"]["shortCode"].Text() != EnumName(CLAN_TASK)) return;
  if (m_clan && m_clan->clanTask->id == message["challenge"]["challengeId"].Text())
    m_clan->clanTask->state = ChallengeState::COMPLETE;
  OnClanTaskChanged();
}

void GameSparksManager::OnTaskCompleteMessage(const GSData& message) {
  OnTaskComplete(message["challengeId"].Text());
}
