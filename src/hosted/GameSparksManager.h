// The gateway to the hosted game backend: player data, leaderboards, tournaments, clans and their chat. Its
// object (UI/Main) stays inactive until the player is far enough; before that there is no Instance.
//   gateway->GetClan(id, {*this, [this](ClanRef clan, bool success) { … }});
// A callback may be left out, is called once, and never after its owner's end. What can't be sent reports
// false at once. Moments are milliseconds since 1970 UTC. The sources are in gateway/, one for each duty;
// the screens are in social/clans, and what answers is in server/hosted. The game plays no real-time match, reads
// no saved game back and trades in lives only; the rest of it works all the same.
#pragma once

#include <set>

#include "engine/Scene.h"
#include "hosted/ChatMessageData.h"
#include "hosted/ClanData.h"
#include "hosted/RTMatchData.h"
#include "hosted/ServerRules.h"
#include "platform/RealTimeRelay.h"

class IHostedKit;
struct GSRequest;
struct GSResponse;

enum class ServerPlayerState { CLEAN, QUARANTINE, BANNED };

class GameSparksManager final : public Component, public IGatewayContext {
 public:
  using Done = Callback<bool>;
  template <class T>
  using Result = Callback<T, bool>;  // the result, and whether the request succeeded
  using Text = const std::string&;
  using Bytes = std::vector<std::uint8_t>;
  using RowsResult = Result<const LeaderboardRows&>;
  static constexpr const char* LIVES = "LIVES";

  static inline Once<GameSparksManager> m_instance;
  static Ref<GameSparksManager> Instance() { return m_instance; }

  GameSparksManager();
  // Before its object is activated: makes this one a further player of the process, who is never the Instance
  // and keeps preferences under keys with a prefix.
  void PlayApart(std::shared_ptr<IHostedKit> kit, std::string preferencePrefix);

  Event<> OnPlayerDataLoaded;
  Event<> OnTournamentStarted, OnTournamentChanged;
  Event<> OnClanTaskStarted, OnClanTaskChanged, OnClanTournamentChanged;
  Event<Text> OnTaskComplete;                   // the challenge's id
  Event<int, int> OnLeagueChanged;              // old and new index
  Event<> OnClanChanged;                        // the own clan was read anew, or is gone
  Event<Text, int, Text, Text> OnClanDonation;  // resource type, amount, the donor's name and id
  Event<const ChatMessageData&> OnChat;

  // ---- Connection
  bool IsConnected() const;
  bool CheckConnection(Done callback = {}) const;  // when false, the callback has heard so
  std::int64_t ServerTime() const override;
  const ::ServerRules& ServerRules() const;
  const ::FakePlayerRules& FakePlayerRules() const override;
  void SaveCache();  // soon, once for a burst of changes
  void SaveCacheNow();
  static ServerPlayerState StringToServerState(std::string_view text);
  static void ConfigureGameSparksSettings(bool isPreviewBuild, bool isDebugBuild);

  // ---- The player
  bool HasPlayerData() const { return m_hasPlayerData; }
  Text PlayerId() const { return m_playerId; }
  // For ids of this backend. They are the device's, whichever account the player has connected.
  bool IsPlayer(Text id) const { return !id.empty() && id == m_playerId; }
  Text DisplayName() const { return m_displayName; }
  Text Country() const { return m_countryCode; }
  std::int64_t Progress() const { return m_progressOnServer; }
  int Score() const { return m_score; }  // the level that the backend knows
  int LeagueIndex() const { return m_league; }
  const LeagueData& League() const { return ServerRules().GetLeague(m_league); }
  ServerPlayerState Status() const { return m_status; }
  int PlayerLevel() const { return m_playerLevel; }
  void SetPlayerLevel(int level);
  std::string Language() const;
  void SetLanguage(Text language);
  void CheckLanguage();
  void GetPlayerData(Done callback = {});
  void SetDisplayName(Text displayName, Done callback = {});
  void SetPrivateData(Text key, Text value, Done callback = {});
  void SaveGame(Text base64, Done callback = {});
  void SaveGame(std::int64_t progress, Text base64, Done callback = {});
  void SaveGame(Text base64, int premiumCurrency, int lives, Done callback = {});
  void SaveGame(std::int64_t progress, Text base64, int premiumCurrency, int lives, Done callback = {});
  void LoadGame(Callback<bool, Text, bool> callback);  // can load, the data, success
  void LoadGame(int progress, Callback<bool, Text, bool> callback);

  // ---- Leaderboards
  void PostToLeaderboard(Text eventKey, int score1, int score2, int score3, Text partition, Text challengeId,
                         Text postAsId, Done callback);
  void PostToLeaderboard(Text eventKey, int score, Done callback);
  void PostToLeaderboard(Text eventKey, int score, Text partition, Done callback);
  void PostToLeaderboard(Text eventKey, int score, Text partition, Text challengeId, Done callback);
  void PostToGlobalLeaderboard(int score1, int score2, int score3, Done callback = {});
  void PostToGlobalLeaderboard(int score, Done callback = {});
  void GetLeaderboard(Text shortCode, Text partition, int entryCount, int offset, int includeFirst,
                      int includeLast, Text challengeId, RowsResult callback);
  void GetLeaderboard(Text shortCode, Text partition, int entryCount, int offset, int includeFirst,
                      int includeLast, RowsResult callback);
  void GetGlobalLeaderboard(int entryCount, int offset, int includeFirst, int includeLast, bool usePartition,
                            RowsResult callback);
  void GetGlobalLeaderboard(RowsResult callback);
  void GetCountryLeaderboard(RowsResult callback);
  LeaderboardRows ProcessLeaderboardResponse(const GSData& baseData) const;
  LeaderboardRows GSDataListToLeaderboard(const GSData& list) const override;

  // ---- Challenges of every kind
  void CheckServerState();  // joins, starts and polls what is due
  bool IsDataReady(ChallengeType type) const;
  bool HasChallenge(ChallengeType type) const;
  void CheckChallengeState(ChallengeType type);
  void JoinChallenge(ChallengeType type);
  std::shared_ptr<ChallengeData> GetLocalChallengeData(ChallengeType type) const;
  void GetChallengeData(ChallengeType type);
  // A new record of a clan's kind T, whether the backend has no such challenge, success.
  template <class T>
  void GetChallengeById(Text challengeId, Callback<std::shared_ptr<T>, bool, bool> callback);
  static ChallengeState StringToState(std::string_view text) { return ChallengeData::StringToState(text); }
  void PostToAllChallenges(int points);  // offline they wait on the device
  void PostToChallenge(int points, Text challengeId, ChallengeType type, Done callback = {});
  void PostToChallenge(int points, Text challengeId, Text postAsId, ChallengeType type, Done callback = {});

  // ---- The player tournament
  std::shared_ptr<TournamentData> Tournament() const { return m_tournament; }
  bool IsGettingTournament() const { return m_isGettingTournament; }
  bool IsFinishingTournament() const { return isFinishingTournament; }
  void JoinTournament(Result<Text> callback = {});
  void JoinTournament(int matchmakingPower, Result<Text> callback = {});
  void GetTournament(Result<std::shared_ptr<TournamentData>> callback = {});
  void CheckTournamentState();
  void PostToTournament(int points, Done callback = {});
  // Tells the rank to be paid, once for each tournament: a repeated claim hears rank 0. The league moves
  // afterwards. Let the gateway own this callback, so that the coins don't depend on a screen; what it grants
  // is saved in one piece with the mark that it was paid.
  void FinishTournament(Result<int> callback = {});
  void RestartTournament();

  // ---- A clan's challenges
  Text LastClanTask() const { return m_lastClanTask; }              // whose reward is not yet claimed
  Text LastClanTournament() const { return m_lastClanTournament; }  // "<its id>_<the linked one's>"
  void GetClanTask(Result<std::shared_ptr<ClanTaskData>> callback = {});
  void CreateClanTask(Result<Text> callback = {});
  void CreateClanTask(int scoreToWin, Text taskType, Result<Text> callback = {});
  void PostToClanTask(int points, Done callback = {});
  void FinishClanTask(Done callback = {}) override;
  void ConsumeClanTaskReward(Done callback = {});
  void JoinClanTournament(Result<Text> callback = {});
  void JoinClanTournament(int matchmakingScore, Result<Text> callback = {});
  void GetClanTournament(Result<std::shared_ptr<ClanTournamentData>> callback = {});
  void GetLinkedTournament(Done callback = {});
  void PostToClanTournament(int points, Done callback = {});
  void CheckClanTournamentState();
  void FinishClanTournament(Done callback = {});
  void ConsumeClanTournamentReward(Done callback = {});

  // ---- Clans. A change reports its success after the own clan was read again.
  bool HasClan() const { return !m_clanId.empty(); }
  bool HasClanData() const { return HasClan() && m_clan; }
  Text ClanId() const override { return m_clanId; }
  ClanRef ClanData() const override { return m_clan; }
  void CreateClan(const ::ClanData& clanData, Done callback = {});
  void CreateClan(Text clanName, Done callback = {});
  void CreateClan(Text clanName, Text desc, Text icon, bool isOpen, int minRequirement, Done callback = {});
  void EditClan(const ::ClanData& clanData, Done callback = {});
  void EditClan(Text clanName, Text desc, Text icon, bool isOpen, int minRequirement, Done callback = {});
  void GetMyClan(Result<ClanRef> callback = {});
  void GetClan(Text clanId, Result<ClanRef> callback);
  void ListClans(Result<const std::vector<ClanRef>&> callback);
  void ListClans(Text nameFilter, Result<const std::vector<ClanRef>&> callback);
  void ListClans(int entryCount, int offset, Text nameFilter, Result<const std::vector<ClanRef>&> callback);
  void JoinClan(Text clanId, Result<JoinClanResponse> callback = {});
  void LeaveClan(Done callback = {});
  void KickFromClan(Text playerId, Done callback = {});
  void SetClanPromotion(Text playerId, ClanRole role, Done callback = {});
  void ProcessJoinClanRequest(Text targetPlayerId, bool canJoin, Text messageId, Done callback = {});
  void GetClanLeaderboard(RowsResult callback);
  void GetClanLeaderboard(int entryCount, int offset, RowsResult callback);
  std::vector<ClanRef> GSListToClanData(const GSData& list);
  ClanRef GSToClanData(const GSData& data);
  static std::vector<ClanMember> GSListToClanMember(const GSData& list, const GSData& roles);
  static std::optional<ClanMember> GSToClanMember(const GSData& data, const GSData& roles);
  static ClanRole GSToClanRole(Text memberId, const GSData& roles);
  static JoinClanResponse GSToJoinClanResponse(const GSData& data);

  // ---- Chat and donations
  int ActionMessageCount() const { return m_actionMessageCount; }
  std::int64_t NextRequest() const { return m_nextRequest; }  // lives may be asked for after this moment
  void SendClanChat(Text message, Done callback = {});
  void GetClanChat(Result<const ChatMessages&> callback);  // oldest first
  void GetClanChat(int entryCount, int offset, Result<const ChatMessages&> callback = {});
  ChatMessages ProcessChatMessages(ChatMessages& rawMessages);
  std::shared_ptr<ChatMessageData> GSToChatMessage(const GSData& message) const;
  void DestroyChatMessage(const ChatMessageData& message, Done callback = {});
  void DestroyChatMessage(Text messageId, Text clanId, Done callback = {});
  void ForceRefreshChat();
  void ModifyLastMessageSeen();
  bool HasUnseenChat() const;  // lines of others since then
  void RequestLives(Done callback = {});
  void RequestResources(Text resourceType, int amount, Done callback = {});
  void DonateLife(Text requestId, Done callback = {});
  void DonateLife(Text requestId, Text messageId, Text lastMessageId, Done callback = {});
  void DonateResources(Text requestId, Text resourceType, int amount, Done callback = {});
  void DonateResources(Text requestId, Text messageId, Text lastMessageId, Text resourceType, int amount,
                       Done callback = {});
  int GetDonatedResources(Text resourceType) const;  // received, not yet collected
  void SetDonatedResources(Text resourceType, int amount);

  // ---- The real-time match. An empty text and no bytes count as absent.
  Event<Text, const Bytes&, bool> OnRTData;  // the flag: the player sent it
  Event<bool> OnRTMatchReady;
  Event<int> OnRTPlayerDisconnected;  // the peer
  Event<const RTMatchData&> OnRTMatchUpdated;
  Event<int> OnRTTurnInfo;
  Event<> OnRTTurnChanged;
  Event<Text> OnRTError;
  bool IsRTReady() const { return m_gameSparksRT && m_gameSparksRT->Ready(); }
  const RTMatchData& RTMatch() const { return m_rtMatch; }
  void RTJoinMatch(Done callback = {});
  void RTJoinMatch(int matchmakingPower, Text playerConfig, Text matchConfig, Done callback = {});
  void RTLeaveMatch(Done callback = {});
  void RTSend(Text text, Done callback = {});
  void RTSend(const Bytes& bytes, Done callback = {});
  void RTSendFast(Text text, Done callback = {});
  void RTSendFast(const Bytes& bytes, Done callback = {});
  void RTSend(Text text, const Bytes& bytes, DeliveryIntent deliveryIntent, bool myTurnOnly,
              Done callback = {});
  void RTSendMyTurnOnly(Text text, Done callback = {});
  void RTSendMyTurnOnly(const Bytes& bytes, Done callback = {});
  void RTSetTurn(int turn, Done callback = {});
  void RTIncrementTurn(Done callback = {});
  void RTGetTurn(Done callback = {});
  static Bytes ReadStream(std::string_view stream) { return {stream.begin(), stream.end()}; }

  // ---- For developers; the backend refuses these unless it runs for them.
  void DebugRequestNow(Done callback = {});
  void TesterJoinTournament(Done callback = {});
  void TesterJoinTournament(int index, Done callback = {});
  void DebugEndChallenge(ChallengeType type, Done callback = {});
  void DebugForceDonate(Text requestId, Text messageId, Text lastMessageId, Text resourceType, int amount,
                        Done callback = {});
  void CreateTestUser(int index, Result<Text> callback = {});
  void OpenDebugTool();
  void RefreshInspector() {}

  void OnCreate() override;
  void OnUpdate() override;
  void OnDestroy() override;
  void Bind(Fields& f) override;

  std::shared_ptr<const ::ServerRules> m_serverRules;
  std::shared_ptr<const ::FakePlayerRules> m_fakePlayerRules;

 private:
  using Reply = const GSResponse&;

  void Init();
  void AddBasicListeners();
  void RemoveBasicListeners();
  void OnGameSparksAvailable(bool isAvailable);
  void OnGameSparksAuthenticated(Text playerId);
  void OnMessage(Text messageClass, Text data);
  void CheckLogin();
  void ForgetPlayer();
  void LoadCache();
  std::string Key(std::string_view name) const;                      // in the preference store
  std::string Key(ChallengeType type, std::string_view name) const;  // "CH_TOURNAMENT_POINTS"
  Ref<IGatewayContext> Context();

  void Send(const GSRequest& request, std::function<void(Reply)> handler);
  void Send(const GSRequest& request, Done callback = {});  // only the shared step
  bool ProcessStandardResponse(Reply response, Done callback = {}, bool silent = false);  // true: no errors
  bool ProcessResponseSilent(Reply response) { return ProcessStandardResponse(response, {}, true); }
  bool ProcessPostResponse(Reply response, Done callback = {});
  void CheckServerTime(const GSData& scriptData);
  void TakePlayerData(const GSData& data);

  bool IsUnread(ChallengeType type) const;
  bool CheckCanJoinChallenge(Result<Text> callback = {});
  std::string TakeJoinReply(Reply reply, ChallengeType type);
  void ReadChallenge(ChallengeType type, std::int64_t lastEvent,
                     std::function<void(Reply, bool held)> handler);
  void NotePush(Text challengeId);
  void GSMessageToChallengeData(const GSData& data, ChallengeData& challenge,
                                std::function<void()> callback = {});
  void OnChallengeStartedMessage(const GSData& message);
  void OnChallengeChangedMessage(const GSData& message);
  void OnChallengeDrawnMessage(const GSData& message);
  void OnTaskCompleteMessage(const GSData& message);

  void SendPoints(Text requestId, int points, Text challengeId, Text postAsId, ChallengeType type,
                  Done callback = {});
  void RepeatOpenPosts(Text challengeId, ChallengeType type);
  void CacheOfflineChallengePoints(int points, Text challengeId, Text postAsId, ChallengeType type);
  void PostOfflineChallengePoints(Text challengeId, ChallengeType type);
  void ForgetWaitingPoints();
  void CacheChallengeIds();
  void StoreChallengeIdOnServerIfNecessary(ChallengeType type, Text challengeId);

  bool IsTournamentPaid() const;
  void MoveLeague(int rank);
  bool IsClaimOpen() const;
  void ForgetClaim();
  void EndClaim();  // and lets go of the tournament

  void OnLinkedTournamentChanged(const GSData& message);
  bool HasClanMates() const;
  bool IsAmong(const std::vector<std::string>& members) const;
  void ConsumeReward(std::string GameSparksManager::*marker, Text key, Done callback);

  void ChangeClan(const GSRequest& request, Done callback, bool leaves = false);
  void SetClanId(Text clanId);
  void TakeMyClan(ClanRef clan);

  void OnTeamChatMessage(const GSData& message);
  void ShowHeldChat();
  bool IsWorthShowing(const ChatMessageData& systemMessage) const;
  void OnClanDonationMessage(const GSData& message);
  void CacheReceivedResource(Text resourceType, int amount);

  void RT_OnMatchFound(const GSData& message);
  void RT_OnMatchNotFound(const GSData& message);
  void RT_OnMatchUpdated(const GSData& message);
  void RT_OnPacket(const RTPacket& packet);
  void RTSendTurn(int turn, const std::vector<int>& peers, Done callback);

  std::shared_ptr<IHostedKit> _kit;
  std::optional<std::string> apart;  // the prefix of a further player's preferences
  std::string m_debugToolPath = "GameSparksDebug";
  std::unique_ptr<IRealTimeRelay> m_gameSparksRT;

  std::string m_playerId, m_displayName;
  std::string m_countryCode = "UNKNOWN", m_language = "UNKNOWN", m_languageOverride;
  ServerPlayerState m_status = ServerPlayerState::CLEAN;
  std::int64_t m_serverOffset = 0;  // the server's clock minus the device's
  std::int64_t m_progressOnServer = 0;
  int m_score = 0, m_league = 0, m_playerLevel = 0;
  bool m_hasPlayerData = false;
  bool isLoggingIn = false, isGettingPlayerData = false;

  // Seconds of real time since the start.
  double m_nextCheck = 0, m_nextClanCheck = 0, m_joiningTimeout = 0, m_lastChatUpdate = 0,
         m_rtMatchTimeout = 0;
  double m_saveCacheAt = 0;  // 0: no write is pending
  float m_clanCheckStepOff = 0;

  std::shared_ptr<TournamentData> m_tournament;
  std::set<ChallengeType> m_disabledChallenges;
  std::set<std::string> postsUnderWay;  // the ids of their requests
  bool m_isJoining = false, m_isGettingTournament = false, isFinishingTournament = false;
  int refusedMoves = 0;  // of the league, after one claim

  std::string m_clanId, m_clanDetails, m_lastClanTask, m_lastClanTournament;
  ClanRef m_clan;
  bool isClanRead = false;  // the cache has only its name and badge
  int clanReads = 0;        // under way

  std::string m_chatClanId;                 // empty while no chat is held
  ChatMessages m_messagesRaw, m_messages;   // as read, newest first; as shown, oldest first
  ChatMessages pushedMessages;              // since the last listing was asked for, oldest first
  std::set<std::string> destroyedMessages;  // asked to be deleted already
  int m_actionMessageCount = 0;
  std::int64_t m_lastMessageSeen = 0, m_nextRequest = 0;

  RTMatchData m_rtMatch;
  bool m_findingRTMatch = false;
};
