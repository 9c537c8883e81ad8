// The gateway's spine: its life, the login, the step that every reply passes, and the cache.
#include "engine/Device.h"
#include "framework/ServiceLocator.h"
#include "hosted/gateway/Gateway.h"
#include "platform/HostedKit.h"

// Connects the game to the hosted kit: it subscribes to the kit's events, logs the device in, then
// reads the player's data and clan, with a repeated check that makes up for steps that failed.
// OnUpdate drives the kit and that check, and carries out a delayed save. Requests leave through
// Send, whose handlers usually pass the reply to ProcessStandardResponse for the server's clock
// and the time of the next check. League, level, language and clan are kept in preferences, so
// they are there before the first login.
static const Register<GameSparksManager> type;

GameSparksManager::GameSparksManager() : m_tournament(std::make_shared<TournamentData>(Context())) {}

void GameSparksManager::Bind(Fields& f) {
  f("m_serverRules", m_serverRules)("m_fakePlayerRules", m_fakePlayerRules);
  f("m_debugToolPath", m_debugToolPath);
}

Ref<IGatewayContext> GameSparksManager::Context() {
  return Ref<GameSparksManager>(*this).As<IGatewayContext>();
}

const ServerRules& GameSparksManager::ServerRules() const {
  // The leading :: is needed because the method hides the type of the same name. Being static, the
  // default outlives the call, so the returned reference stays valid without bound rules.
  static const ::ServerRules defaults;
  return m_serverRules ? *m_serverRules : defaults;
}

const FakePlayerRules& GameSparksManager::FakePlayerRules() const {
  static const ::FakePlayerRules nobody;
  return m_fakePlayerRules ? *m_fakePlayerRules : nobody;
}

void GameSparksManager::PlayApart(std::shared_ptr<IHostedKit> kit, std::string preferencePrefix) {
  _kit = std::move(kit);
  apart = std::move(preferencePrefix);
}

// PlayApart has to come before this: the prefix decides whether the single instance is claimed and
// which keys LoadCache reads, and a kit given there keeps the located one out.
void GameSparksManager::OnCreate() {
  if (!apart && !m_instance.Claim(*this)) return;
  if (!_kit) _kit = ServiceLocator::Find<IHostedKit>();
  LoadCache();
  // Comes after LoadCache, since it may start requests at once, and older cached values must not
  // overwrite what they bring.
  Init();
}

void GameSparksManager::Init() {
  if (!Owner()->Parent()) KeepAcrossScenes(Owner());
  AddBasicListeners();
}

void GameSparksManager::OnDestroy() { RemoveBasicListeners(); }

void GameSparksManager::AddBasicListeners() {
  if (!_kit) return;
  _kit->GameSparksAvailable.Add(*this, &GameSparksManager::OnGameSparksAvailable);
  _kit->GameSparksAuthenticated.Add(*this, &GameSparksManager::OnGameSparksAuthenticated);
  _kit->OnMessage.Add(*this, &GameSparksManager::OnMessage);
  CheckLogin();  // the kit may have connected long before
}

void GameSparksManager::RemoveBasicListeners() {
  if (!_kit) return;
  _kit->GameSparksAvailable.RemoveOwner(*this);
  _kit->GameSparksAuthenticated.RemoveOwner(*this);
  _kit->OnMessage.RemoveOwner(*this);
}

void GameSparksManager::OnUpdate() {
  if (_kit) _kit->Update();
  const double now = Time::Real();
  if (now > m_nextCheck) {
    // Set before the checks run, because a request that fails on the spot sets its own time in
    // ProcessStandardResponse, which would otherwise be overwritten.
    m_nextCheck = now + ServerRules().CheckDeltaTime();
    CheckLogin();
    if (ServerRules().AutoCheckServerState()) CheckServerState();
  }
  // Zero means that no save is waiting.
  if (m_saveCacheAt > 0 && now > m_saveCacheAt) {
    m_saveCacheAt = 0;
    SaveCacheNow();
  }
}

// ---- Login

bool GameSparksManager::IsConnected() const { return _kit && _kit->Available() && _kit->Authenticated(); }

// On false the callback has already been told, so the caller just returns and must not call it
// again.
bool GameSparksManager::CheckConnection(Done callback) const {
  if (IsConnected() && Device::Network() != Reachability::NONE) return true;
  callback(false);
  return false;
}

void GameSparksManager::OnGameSparksAvailable(bool) {
  // The event's argument is ignored and the kit asked instead, as CheckLogin also calls this while
  // the kit is available but has no session.
  if (_kit->Authenticated() || isLoggingIn || !_kit->Available()) return;
  isLoggingIn = true;
  Send({"DeviceAuthentication"}, [this](Reply reply) {
    isLoggingIn = false;
    ProcessStandardResponse(reply);
  });
}

void GameSparksManager::OnGameSparksAuthenticated(Text playerId) {
  // The new id is also the default, so a first login counts as no change. With "A" stored, a login
  // as "B" forgets A's data before "B" is written.
  const std::string former = Prefs::GetString(Key("HOSTED_PLAYER"), playerId);
  if (former != playerId) ForgetPlayer();
  Prefs::SetString(Key("HOSTED_PLAYER"), playerId);
  m_playerId = playerId;
  m_chatClanId.clear();  // lines written while there was no connection are never pushed
  GetPlayerData();
}

// The backend takes the device for somebody else: points and a prize that were waiting are not theirs.
void GameSparksManager::ForgetPlayer() {
  ForgetWaitingPoints();
  EndClaim();
  // EndClaim leaves this mark in place, so it needs its own deletion.
  Prefs::DeleteKey(Key(PaidKey));
  SetClanId({});
}

// A login or a first read that failed is made up for, or clans and tournaments would be dead for the run.
void GameSparksManager::CheckLogin() {
  if (!_kit || !_kit->Available()) return;
  // At most one step is taken per call, in the order in which they depend on each other: login,
  // player data, clan.
  if (!_kit->Authenticated())
    OnGameSparksAvailable(true);
  else if (!m_hasPlayerData && !isGettingPlayerData)
    GetPlayerData();
  else if (m_hasPlayerData && HasClan() && !isClanRead && clanReads == 0)
    GetMyClan();
}

void GameSparksManager::OnMessage(Text messageClass, Text data) {
  using G = GameSparksManager;
  static constexpr std::pair<std::string_view, void (G::*)(const GSData&)> handlers[] = {
      {"ChallengeStarted", &G::OnChallengeStartedMessage},
      {"ChallengeChanged", &G::OnChallengeChangedMessage},
      {"ChallengeDrawn", &G::OnChallengeDrawnMessage},
      {"CLAN_DONATION", &G::OnClanDonationMessage},
      {"TASK_COMPLETE", &G::OnTaskCompleteMessage},
      {"TeamChatMessage", &G::OnTeamChatMessage},
      {"MatchFound", &G::RT_OnMatchFound},
      {"MatchNotFound", &G::RT_OnMatchNotFound},
      {"MatchUpdated", &G::RT_OnMatchUpdated},
  };
  // A class that is not in the table is dropped, and the data is parsed only for a match.
  for (auto& [name, handler] : handlers)
    if (name == messageClass) (this->*handler)(JsonValue::Parse(data));
}

// ---- Requests and replies

void GameSparksManager::Send(const GSRequest& request, std::function<void(Reply)> handler) {
  // The key "error" is the one that IsUnanswered looks for. A missing kit or an unreadable reply
  // thus counts as work that may have been done, and FinishTournament keeps its claim.
  auto failure = [](std::string_view error) {
    return GSResponse{JsonValue::Object({{"errors", JsonValue::Object({{"error", error}})}})};
  };
  // Here the handler runs before Send returns, so flags that it clears, such as isLoggingIn, must
  // be set before the call.
  if (!_kit) return handler(failure("NOT_AVAILABLE"));
  // Shared by all copies of the callback, so that a second answer to one request is dropped.
  auto answered = std::make_shared<bool>(false);
  _kit->Send(request.name, request.id.empty() ? NewRequestId() : request.id, request.data.Write(),
             {*this, [=](Text text) {
                if (std::exchange(*answered, true)) return;
                const GSResponse reply{JsonValue::Parse(text)};
                handler(reply.data.IsObject() ? reply : failure("UNREADABLE"));
              }});
}

void GameSparksManager::Send(const GSRequest& request, Done callback) {
  Send(request, [=, this](Reply reply) { ProcessStandardResponse(reply, callback); });
}

// The clock and the next check are settled before the callback runs, so it already sees the new
// ServerTime. A silent failure leaves the schedule alone.
bool GameSparksManager::ProcessStandardResponse(Reply response, Done callback, bool silent) {
  const bool success = !response.HasErrors();
  if (success)
    CheckServerTime(response.ScriptData());
  else if (!silent)
    m_nextCheck = Time::Real() + ServerRules().CheckErrorDeltaTime();
  Guard("a callback of the hosted backend", [&] { callback(success); });
  return success;
}

void GameSparksManager::CheckServerTime(const GSData& scriptData) {
  // The offset is server minus device: 1,000,500 against 1,000,000 gives 500, and ServerTime at
  // device time 1,002,000 is then 1,002,500. A reply without the field keeps the last offset.
  if (scriptData.Has("serverTime"))
    m_serverOffset = Moment(scriptData["serverTime"]) - Calendar::UtcMilliseconds();
}

std::int64_t GameSparksManager::ServerTime() const { return Calendar::UtcMilliseconds() + m_serverOffset; }

ServerPlayerState GameSparksManager::StringToServerState(std::string_view text) {
  return EnumFromName<ServerPlayerState>(text).value_or(ServerPlayerState::CLEAN);
}

void GameSparksManager::ConfigureGameSparksSettings(bool isPreviewBuild, bool isDebugBuild) {
  GameSparksSettings::Get() = {.previewBuild = isPreviewBuild, .debugBuild = isDebugBuild};
}

// ---- The cache

std::string GameSparksManager::Key(std::string_view name) const { return apart.value_or("").append(name); }

// With the prefix "P2_", the type TOURNAMENT and the name "X" this gives "P2_CH_TOURNAMENT_X".
std::string GameSparksManager::Key(ChallengeType type, std::string_view name) const {
  return Key(fmt::format("CH_{}_{}", EnumName(type), name));
}

void GameSparksManager::LoadCache() {
  m_league = Prefs::GetInt(Key("LEAGUE"));
  m_playerLevel = Prefs::GetInt(Key("PLAYER_LEVEL"));
  m_languageOverride = Prefs::GetString(Key("SERVER_LANGUAGE"));
  m_clanId = Prefs::GetString(Key("CLAN"));
  m_clanDetails = Prefs::GetString(Key("CLAN_DETAILS"));
  // Stored divided by 1000 to fit an int. It is widened before the multiplication, as
  // 1,700,000,000 times 1000 would overflow 32 bits.
  m_lastMessageSeen = std::int64_t(Prefs::GetInt(Key("LAST_MSG_SEEN"))) * 1000;
  if (m_clanId.empty()) return;
  m_clan = std::make_shared<::ClanData>(Context());
  m_clan->id = m_clanId;
  m_clan->icon = Prefs::GetString(Key("CLAN_ICON"));
  m_clan->name = Prefs::GetString(Key("CLAN_NAME"));
}

// Each call moves the save back, so a burst ends in one write: calls at 10.0 and 12.0 seconds save
// after 14.5.
void GameSparksManager::SaveCache() { m_saveCacheAt = Time::Real() + 2.5; }

void GameSparksManager::SaveCacheNow() {
  Prefs::SetInt(Key("LEAGUE"), m_league);
  Prefs::SetInt(Key("PLAYER_LEVEL"), m_playerLevel);
  Prefs::SetString(Key("SERVER_LANGUAGE"), m_languageOverride);
  Prefs::SetString(Key("CLAN_DETAILS"), m_clanDetails);
  CacheChallengeIds();
  // The lines below read m_clan. Without clan data the three clan keys keep what they held.
  if (!HasClanData()) return;
  Prefs::SetString(Key("CLAN"), m_clanId);
  Prefs::SetString(Key("CLAN_ICON"), m_clan->icon);
  Prefs::SetString(Key("CLAN_NAME"), m_clan->name);
}
