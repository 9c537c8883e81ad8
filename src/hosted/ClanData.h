// A clan as the hosted backend tells of it. The gateway replaces the player's own at every read while screens
// may still show the old one, so records are shared. Edit a copy.
#pragma once

#include "hosted/ChallengeData.h"

enum class ClanRole { None, Promoted, ClanMaster };

enum class JoinClanResponse {
  None,
  Joined,
  Pending,
  AlreadyPending,
  TemporarilyBanned,
  Banned,
  MaxMembers,
  Quarantine,
  MinRequirement,
  AlreadyHasClan,
  AlreadyJoined,
  InvalidTeamId,
};

struct ClanMember {
  LeaderboardRowData ToLeaderboardRow() const;  // its three scores: score, helps, role
  std::string ToString() const;

  std::string id, name;
  int score = 0;
  bool isOnline = false;
  int league = 0;
  int helps = 0;  // lives given
  ClanRole role = ClanRole::None;
};

struct ClanData {
  static constexpr int LongestName = 24, LongestDescription = 200;  // characters; the backend refuses more

  explicit ClanData(Ref<IGatewayContext> gateway = {});
  int GetMatchmakingPower() const { return score; }
  std::string ToString() const;

  std::string id, name, description;
  std::string icon;    // a code of the ClanIconList
  bool isOpen = true;  // false: one has to ask
  bool quarantine = false;
  int minRequirement = 0;  // a level
  int memberCount = 0, score = 0, weeklyHelps = 0, onlineMembers = 0;
  std::vector<ClanMember> members;  // empty in lists of clans
  // Never none.
  std::shared_ptr<ClanTaskData> clanTask;
  std::shared_ptr<ClanTournamentData> clanTournament;
  std::shared_ptr<LinkedTournamentData> linkedTournament;
};

using ClanRef = std::shared_ptr<ClanData>;
