// The player's own record at the backend: data, name, language, private values and the cloud save.
#include "engine/Device.h"
#include "hosted/gateway/Gateway.h"

namespace {

// A missing setting keeps the tournament's present value, except for the last two, which go back
// to FAKE_COUNT and 1. So a reply with only MAX_PLAYERS 20 changes that limit and resets both fake
// values.
void TakeSettings(TournamentData& t, const GSData& settings) {
  t.durationHours = float(settings["DURATION_HOURS"].Real(t.durationHours));
  t.expiresHours = float(settings["EXPIRES_HOURS"].Real(t.expiresHours));
  t.matchmakingHours = float(settings["MATCHMAKING_HOURS"].Real(t.matchmakingHours));
  t.minPlayers = settings["MIN_PLAYERS"].Int(t.minPlayers);
  t.maxPlayers = settings["MAX_PLAYERS"].Int(t.maxPlayers);
  t.poolSize = settings["POOL_SIZE"].Int(t.poolSize);
  t.poolCount = settings["POOL_COUNT"].Int(t.poolCount);
  t.fakePlayers = settings["FAKE_PLAYER_COUNT"].Int(TournamentData::FAKE_COUNT);
  t.fakeScoreScale = float(settings["FAKE_SCORE_SCALE"].Real(1));
}

}  // namespace

void GameSparksManager::GetPlayerData(Done callback) {
  isGettingPlayerData = true;
  Send(LogEventRequest<"GET_PLAYER_DATA">(), [=, this](Reply reply) {
    // Cleared before the reply is judged, so a failed read doesn't leave it set.
    isGettingPlayerData = false;
    if (ProcessStandardResponse(reply, callback) && reply.ScriptData().IsObject())
      TakePlayerData(reply.ScriptData());
  });
}

void GameSparksManager::TakePlayerData(const GSData& data) {
  m_displayName = data["displayName"].Text();
  m_countryCode = data["country"].Text();
  m_language = data["language"].Text();
  // The backend lets go of a tournament as soon as it hears the claim, whose answer may never have come.
  const std::string tournament = data["challengeId"].Text();
  // If the backend names no tournament, the id stored under ClaimKey takes its place, so an
  // unanswered claim can still be followed up.
  Hold(*m_tournament, tournament.empty() ? Prefs::GetString(Key(ClaimKey)) : tournament);
  m_tournament->lastScore = data["lastTournamentScore"].Int();
  m_status = StringToServerState(data["status"].Text());
  m_progressOnServer = data["progress"].Long();
  m_score = data["score"].Int();
  m_league = data["league"].Int();
  // If the player changed clans elsewhere, this drops the old one's record and chat before the new
  // one is read below.
  SetClanId(data["clanId"].Text());
  m_nextRequest = Moment(data["nextRequest"]);
  m_lastClanTournament = data["lastClanTournament"].Text();
  m_lastClanTask = data["lastClanTask"].Text();
  m_hasPlayerData = true;
  m_findingRTMatch = false;
  // Without the settings object even the fake values stay as they are.
  if (data["tournamentSettings"].IsObject()) TakeSettings(*m_tournament, data["tournamentSettings"]);

  // Set before the request, and only if there is a tournament to read.
  m_isGettingTournament = !m_tournament->id.empty();
  if (m_isGettingTournament) GetTournament();
  if (HasClan()) GetMyClan();
  SaveCache();
  CheckLanguage();
  OnPlayerDataLoaded();
}

void GameSparksManager::SetPlayerLevel(int level) {
  if (level == m_playerLevel) return;
  m_playerLevel = level;
  Prefs::SetInt(Key("PLAYER_LEVEL"), level);
  // The level is stored in any case; the backend is asked only while the manager is active.
  if (ActiveAndEnabled()) CheckServerState();
}

std::string GameSparksManager::Language() const {
  return m_languageOverride.empty() ? Device::Language() : m_languageOverride;
}

void GameSparksManager::SetLanguage(Text language) {
  if (language == m_languageOverride) return;
  m_languageOverride = language;
  SaveCache();
  // Before the player's data has come, m_language isn't known and there is nothing to compare.
  // TakePlayerData makes the check then.
  if (m_hasPlayerData) CheckLanguage();
}

void GameSparksManager::CheckLanguage() {
  const std::string local = Language();
  // Nothing is sent if the backend's value is "UNKNOWN" or already the same.
  if (m_language == "UNKNOWN" || m_language == local) return;
  Send(LogEventRequest<"SET_LANGUAGE">().Set("language", local), [=, this](Reply reply) {
    // Noted only on success, so after an error the next check sends it again.
    if (!reply.HasErrors()) m_language = local;
  });
}

void GameSparksManager::SetDisplayName(Text displayName, Done callback) {
  if (!CheckConnection(callback)) return;
  Send({"ChangeUserDetails", JsonValue::Object({{"displayName", displayName}})}, [=, this](Reply reply) {
    if (!reply.HasErrors()) {
      m_displayName = displayName;
      // The boards hold a copy of the name, so they are refreshed once the change has gone
      // through.
      Send(LogEventRequest<"REFRESH_GLOBAL_LB">());
    }
    ProcessStandardResponse(reply, callback);
  });
}

void GameSparksManager::SetPrivateData(Text key, Text value, Done callback) {
  // Without a key nothing is sent and the callback isn't called.
  if (key.empty()) return;
  Send(LogEventRequest<"SET_PRIVATE_DATA">().Set("key", key).Set("value", OrNone(value)), callback);
}

// ---- The cloud save

void GameSparksManager::SaveGame(Text base64, Done callback) {
  // Without a progress of its own, a save counts by the player's level.
  SaveGame(m_playerLevel, base64, 0, 0, callback);
}

void GameSparksManager::SaveGame(std::int64_t progress, Text base64, Done callback) {
  SaveGame(progress, base64, 0, 0, callback);
}

void GameSparksManager::SaveGame(Text base64, int premiumCurrency, int lives, Done callback) {
  SaveGame(m_playerLevel, base64, premiumCurrency, lives, callback);
}

void GameSparksManager::SaveGame(std::int64_t progress, Text base64, int premiumCurrency, int lives,
                                 Done callback) {
  LogEventRequest<"SAVE_GAME"> request;
  request.Set("progress", progress).Set("premiumCurrency", premiumCurrency).Set("lives", lives);
  // The tournament score goes along with every save, whichever overload was called.
  request.Set("base64", OrNone(base64)).Set("tournamentScore", m_tournament->score);
  Send(request, [=, this](Reply reply) {
    if (!ProcessStandardResponse(reply, callback, true)) return;
    const GSData& data = reply.ScriptData();
    // A reply without these fields leaves the known progress and status alone.
    m_progressOnServer = data["progress"].Long(m_progressOnServer);
    if (data.Has("status")) m_status = StringToServerState(data["status"].Text());
  });
}

void GameSparksManager::LoadGame(Callback<bool, Text, bool> callback) { LoadGame(0, callback); }

void GameSparksManager::LoadGame(int progress, Callback<bool, Text, bool> callback) {
  Send(LogEventRequest<"LOAD_GAME">().Set("progress", progress), [=, this](Reply reply) {
    if (!ProcessStandardResponse(reply)) return callback(false, {}, false);
    std::string saved = reply.ScriptData()["base64"].Text();
    // An empty save is stored as "NONE", so it is read back as empty.
    if (saved == "NONE") saved.clear();
    // The first value tells whether there is a save to load, the last whether the request
    // succeeded. A reply with canLoad set but "NONE" as the save gives false, an empty text and
    // true.
    callback(reply.ScriptData()["canLoad"].Flag() && !saved.empty(), saved, true);
  });
}
