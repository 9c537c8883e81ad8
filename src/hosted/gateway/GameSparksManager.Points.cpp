// The points that a won level brings to the challenges. Each counts once, whatever the network does: what
// can't be sent waits in the preferences as a sum, and what was sent stays there under its request's id until
// the backend has answered.
#include "hosted/gateway/Gateway.h"

using enum ChallengeType;

namespace {

// The posts of one kind that have no answer yet: {request id: {points, challengeId, postAsId}}.
JsonValue OpenPosts(const std::string& key) { return JsonValue::Parse(Prefs::GetString(key, "{}")); }

void NoteOpenPost(const std::string& key, const std::string& requestId, const JsonValue& post) {
  JsonValue posts = OpenPosts(key);
  posts.Set(requestId, post);
  Prefs::SetString(key, posts.Write());
}

void ForgetOpenPost(const std::string& key, const std::string& requestId) {
  if (JsonValue posts = OpenPosts(key); posts.Remove(requestId)) Prefs::SetString(key, posts.Write());
}

}  // namespace

void GameSparksManager::PostToAllChallenges(int points) {
  CacheChallengeIds();  // one may have begun since the cache was written
  // The members' board is first read when the cup runs: before that it is unread, yet counts nothing.
  const bool cupGathers = m_clan && m_clan->clanTournament->state == ChallengeState::ISSUED;
  auto keep = [&](ChallengeType kind) {
    if (!ServerRules().CanCachePoints(kind)) return;
    const auto record = GetLocalChallengeData(kind);
    const bool mayBeNew = record && !record->id.empty() && IsUnread(kind) && !(kind == LINKED && cupGathers);
    if (mayBeNew) return CacheOfflineChallengePoints(points, record->id, record->postAsId, kind);
    CacheOfflineChallengePoints(points, Prefs::GetString(Key(kind, "ID")),
                                Prefs::GetString(Key(kind, "POST_AS")), kind);
  };
  // While a record is still to be read, its points wait for that read as they do offline.
  auto mustWait = [&](ChallengeType kind) { return !IsConnected() || IsUnread(kind); };

  if (mustWait(TOURNAMENT))
    keep(TOURNAMENT);
  else if (m_tournament->IsRunning())
    PostToTournament(points);

  if (mustWait(CLAN_TASK))
    keep(CLAN_TASK);
  else if (m_clan && m_clan->clanTask->IsRunning())
    PostToClanTask(points);

  if (mustWait(CLAN_TOURNAMENT) || mustWait(LINKED)) {
    keep(CLAN_TOURNAMENT);
    keep(LINKED);
  } else if (m_clan && m_clan->clanTournament->IsRunning()) {
    PostToClanTournament(points);
  }
}

void GameSparksManager::PostToChallenge(int points, Text challengeId, ChallengeType type, Done callback) {
  PostToChallenge(points, challengeId, {}, type, callback);
}

void GameSparksManager::PostToChallenge(int points, Text challengeId, Text postAsId, ChallengeType type,
                                        Done callback) {
  if (auto record = GetLocalChallengeData(type)) record->PreAddPoints(points);
  if (IsConnected()) return SendPoints(NewRequestId(), points, challengeId, postAsId, type, callback);
  if (ServerRules().CanCachePoints(type)) CacheOfflineChallengePoints(points, challengeId, postAsId, type);
  callback(false);
}

void GameSparksManager::SendPoints(Text requestId, int points, Text challengeId, Text postAsId,
                                   ChallengeType type, Done callback) {
  const bool canCache = ServerRules().CanCachePoints(type);
  const std::string key = Key(type, "OPEN_POSTS");
  if (canCache)
    NoteOpenPost(
        key, requestId,
        JsonValue::Object({{"points", points}, {"challengeId", challengeId}, {"postAsId", postAsId}}));
  GSRequest request = ScorePost("POST_TO_CHALLENGE", points, 0, 0, "NONE", challengeId, postAsId);
  request.id = requestId;
  postsUnderWay.insert(requestId);
  Send(request, [=, this](Reply reply) {
    postsUnderWay.erase(requestId);
    const bool success = ProcessPostResponse(reply);
    if (reply.IsUnanswered()) return callback(false);
    ForgetOpenPost(key, requestId);
    if (success)
      StoreChallengeIdOnServerIfNecessary(type, challengeId);
    else if (canCache)
      CacheOfflineChallengePoints(points, challengeId, postAsId, type);
    callback(success);
  });
}

// Under the same ids, so the backend books only those that it hasn't got.
void GameSparksManager::RepeatOpenPosts(Text challengeId, ChallengeType type) {
  const std::string key = Key(type, "OPEN_POSTS");
  const JsonValue posts = OpenPosts(key);
  for (auto& [requestId, post] : posts.Members()) {
    if (post["challengeId"].Text() != challengeId)
      ForgetOpenPost(key, requestId);
    else if (!postsUnderWay.contains(requestId))
      SendPoints(requestId, post["points"].Int(), challengeId, post["postAsId"].Text(), type);
  }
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
  if (challengeId.empty() || !ServerRules().CanCachePoints(type) || IsUnread(type)) return;
  RepeatOpenPosts(challengeId, type);
  const int points = Prefs::GetInt(Key(type, "POINTS"));
  if (points <= 0 || Prefs::GetString(Key(type, "ID")) != challengeId) return;
  Prefs::DeleteKey(Key(type, "POINTS"));
  if (auto record = GetLocalChallengeData(type); record && record->IsRunning())
    PostToChallenge(points, challengeId, Prefs::GetString(Key(type, "POST_AS")), type);
}

void GameSparksManager::ForgetWaitingPoints() {
  for (ChallengeType kind : ChallengeKinds)
    for (const char* name : {"ID", "POINTS", "POST_AS", "OPEN_POSTS"}) Prefs::DeleteKey(Key(kind, name));
}

void GameSparksManager::CacheChallengeIds() {
  for (ChallengeType kind : ChallengeKinds) {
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
