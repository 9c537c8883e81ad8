// What can be tuned about the hosted backend's features: paces, limits, the kinds of challenges and the
// leagues. One asset, content/ServerRules.xml, held by the gateway.
#pragma once

#include "engine/Resources.h"
#include "engine/Sprite.h"
#include "hosted/ChallengeType.h"

struct ChallengeRules {
  std::string name = "Tournament";
  ChallengeType type = ChallengeType::TOURNAMENT;
  bool isUsedInThisGame = true, autoCheck = true, autoJoin = true, canCacheOfflinePoints = true;
  int minLevelForChallenge = 10;
  void Bind(Fields& f);
};

struct LeagueData {
  const std::string& NameKey() const { return m_nameKey; }
  int ToNextLeague() const { return m_toNextLeague; }  // the first so many move up
  int ToPrevLeague() const { return m_toPrevLeague; }  // the last so many, and one more, move down
  SpriteRef Sprite() const;                            // may be none
  Color Tint() const { return m_spriteTint; }
  int GetRewardForRank(int rank) const;  // coins; 0 outside the table
  void Bind(Fields& f);

  std::string m_nameKey;
  int m_toNextLeague = 0, m_toPrevLeague = 0;
  std::string m_sprite;  // by name: its page is loaded only when a screen shows it
  Color m_spriteTint;
  std::vector<int> m_rewards;
};

class ServerRules final : public DataAsset {
 public:
  static std::shared_ptr<const ServerRules> Load(std::string_view path);
  void Bind(Fields& f) override;

  int MinLevelForGameSparks() const { return m_minLevelForGameSparks; }
  bool AutoCheckServerState() const { return m_autoCheckServerState; }
  bool RequestChatOnStart() const { return m_requestChatOnStart; }
  bool AutoHideSystemMessages() const { return m_autoHideSystemMessages; }
  float CheckDeltaTime() const { return m_checkDeltaTime; }
  float CheckErrorDeltaTime() const { return m_checkErrorDeltaTime; }
  float ClanTournamentDeltaTime() const { return m_clanTournamentDeltaTime; }
  float StepOff() const { return m_stepOff; }
  float MaxStepOff() const { return m_maxStepOff; }
  float ChatRequestTime() const { return m_chatRequestTime; }
  float AutoHideHours() const { return m_autoHideHours; }
  float AutoHideNotSeenHours() const { return m_autoHideNotSeenHours; }
  int LeagueCount() const { return int(m_leagues.size()); }
  int ClanCost() const { return m_clanCreationCost; }
  int MaxChatMessages() const { return m_maxChatMessages; }
  int MaxLives() const { return m_maxLives; }
  const LeagueData& GetClanTournamentRewards() const { return m_clanTournamentRewards; }

  const LeagueData& GetLeague(int leagueIndex) const;  // the nearest there is; an empty one without leagues
  const ChallengeRules* GetChallenge(ChallengeType type) const;
  int GetMinLevel(ChallengeType type) const;
  bool IsUsed(ChallengeType type) const;
  bool CanCachePoints(ChallengeType type) const;
  bool AutoCheck(ChallengeType type) const;
  bool AutoJoin(ChallengeType type) const;

  int m_minLevelForGameSparks = 0;
  float m_checkDeltaTime = 10, m_checkErrorDeltaTime = 60;  // seconds, as the next four
  float m_clanTournamentDeltaTime = 60, m_stepOff = 60, m_maxStepOff = 120;
  float m_chatRequestTime = 60;
  bool m_requestChatOnStart = true, m_autoHideSystemMessages = true;
  float m_autoHideHours = 24, m_autoHideNotSeenHours = 72;
  int m_maxChatMessages = 75;
  int m_clanCreationCost = 100;
  int m_maxLives = 9;  // who has more may not ask for lives
  bool m_autoCheckServerState = true;
  std::vector<ChallengeRules> m_challenges;
  std::vector<LeagueData> m_leagues;  // lowest first
  LeagueData m_clanTournamentRewards;
};
