#include "hosted/ServerRules.h"

static const RegisterData<ServerRules> type;

void ChallengeRules::Bind(Fields& f) {
  f("name", name)("type", type)("isUsedInThisGame", isUsedInThisGame)("autoCheck", autoCheck);
  f("autoJoin", autoJoin)("canCacheOfflinePoints", canCacheOfflinePoints);
  f("minLevelForChallenge", minLevelForChallenge);
}

void LeagueData::Bind(Fields& f) {
  f("m_nameKey", m_nameKey)("m_toNextLeague", m_toNextLeague)("m_toPrevLeague", m_toPrevLeague);
  f("m_sprite", m_sprite)("m_spriteTint", m_spriteTint)("m_rewards", m_rewards);
}

SpriteRef LeagueData::Sprite() const { return m_sprite.empty() ? nullptr : ::Sprite::Load(m_sprite); }

int LeagueData::GetRewardForRank(int rank) const {
  return rank >= 1 && rank <= int(m_rewards.size()) ? m_rewards[std::size_t(rank - 1)] : 0;
}

std::shared_ptr<const ServerRules> ServerRules::Load(std::string_view path) {
  return LoadData<ServerRules>(path);
}

void ServerRules::Bind(Fields& f) {
  f("m_minLevelForGameSparks", m_minLevelForGameSparks)("m_autoCheckServerState", m_autoCheckServerState);
  f("m_checkDeltaTime", m_checkDeltaTime)("m_checkErrorDeltaTime", m_checkErrorDeltaTime);
  f("m_clanTournamentDeltaTime", m_clanTournamentDeltaTime)("m_stepOff", m_stepOff);
  f("m_maxStepOff", m_maxStepOff)("m_chatRequestTime", m_chatRequestTime);
  f("m_requestChatOnStart", m_requestChatOnStart)("m_autoHideSystemMessages", m_autoHideSystemMessages);
  f("m_autoHideHours", m_autoHideHours)("m_autoHideNotSeenHours", m_autoHideNotSeenHours);
  f("m_maxChatMessages", m_maxChatMessages)("m_clanCreationCost", m_clanCreationCost)("m_maxLives",
                                                                                      m_maxLives);
  f("m_challenges", m_challenges)("m_leagues", m_leagues)("m_clanTournamentRewards", m_clanTournamentRewards);
}

const LeagueData& ServerRules::GetLeague(int leagueIndex) const {
  static const LeagueData none;
  return m_leagues.empty() ? none : m_leagues[std::size_t(std::clamp(leagueIndex, 0, LeagueCount() - 1))];
}

const ChallengeRules* ServerRules::GetChallenge(ChallengeType kind) const {
  const auto found = std::ranges::find(m_challenges, kind, &ChallengeRules::type);
  return found == m_challenges.end() ? nullptr : &*found;
}

int ServerRules::GetMinLevel(ChallengeType kind) const {
  const ChallengeRules* rules = GetChallenge(kind);
  return rules ? rules->minLevelForChallenge : 0;
}

bool ServerRules::IsUsed(ChallengeType kind) const {
  const ChallengeRules* rules = GetChallenge(kind);
  return rules && rules->isUsedInThisGame;
}

bool ServerRules::CanCachePoints(ChallengeType kind) const {
  const ChallengeRules* rules = GetChallenge(kind);
  return rules && rules->canCacheOfflinePoints;
}

bool ServerRules::AutoCheck(ChallengeType kind) const {
  return IsUsed(kind) && GetChallenge(kind)->autoCheck;
}

bool ServerRules::AutoJoin(ChallengeType kind) const {
  const ChallengeRules* rules = GetChallenge(kind);
  return rules && rules->autoJoin;
}
