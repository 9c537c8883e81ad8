// The player tournament, from the join to the move between leagues.
#include "data/Wallet.h"
#include "framework/HybridDebug.h"
#include "hosted/gateway/Gateway.h"

void GameSparksManager::JoinTournament(Result<Text> callback) {
  JoinTournament(m_tournament->GetMatchmakingPower(), callback);
}

void GameSparksManager::JoinTournament(int matchmakingPower, Result<Text> callback) {
  if (!CheckCanJoinChallenge(callback)) return;
  LogEventRequest<"JOIN_TOURNAMENT"> request;
  request.Set("matchmakingPower", matchmakingPower);
  if (m_tournament->state == ChallengeState::EXPIRED) request.Set("force", 1);
  Send(request, [=, this](Reply reply) {
    m_isJoining = false;
    const std::string id = TakeJoinReply(reply, ChallengeType::TOURNAMENT);
    if (!id.empty()) {
      GetTournament();
      SaveCache();
    }
    callback(id, !reply.HasErrors());
  });
}

void GameSparksManager::GetTournament(Result<std::shared_ptr<TournamentData>> callback) {
  if (m_tournament->id.empty()) {
    m_isGettingTournament = false;
    return callback(nullptr, false);
  }
  ReadChallenge(ChallengeType::TOURNAMENT, m_tournament->lastEvent, [=, this](Reply reply, bool held) {
    m_isGettingTournament = false;
    const bool success = ProcessStandardResponse(reply);
    if (!held || (!success && !reply.Errors().Has("NO_DATA"))) return callback(m_tournament, false);
    TournamentData& t = *m_tournament;
    if (success) {
      t.Parse(reply.ScriptData());
      t.Refresh();
      if (t.state == ChallengeState::COMPLETE && (!t.HasTournament() || IsTournamentPaid()))
        FinishTournament();  // there is nothing to claim
      PostOfflineChallengePoints(t.id, ChallengeType::TOURNAMENT);
    } else if (!IsClaimOpen() || IsUnread(ChallengeType::TOURNAMENT)) {
      EndClaim();
    }  // else the backend has heard the claim and forgotten the board, which is held here
    SaveCache();
    OnTournamentChanged();
    callback(m_tournament, success);
  });
}

void GameSparksManager::CheckTournamentState() {
  if (IsTournamentPaid())
    FinishTournament();  // the league's move has failed
  else if (m_tournament->IsReadyToStart() && CheckCanJoinChallenge())
    Send(LogEventRequest<"START_TOURNAMENT">().Set("challengeId", m_tournament->id));
}

void GameSparksManager::PostToTournament(int points, Done callback) {
  if (IsConnected() && m_hasPlayerData && m_tournament->state != ChallengeState::RUNNING)
    return callback(false);
  PostToChallenge(points, m_tournament->id, ChallengeType::TOURNAMENT, callback);
}

// ---- The claim. It is noted from its first request until the league has moved, so that it outlives a lost
// answer and the end of the game.

bool GameSparksManager::IsTournamentPaid() const {
  return !m_tournament->id.empty() && m_tournament->id == Prefs::GetString(Key(PaidKey));
}

bool GameSparksManager::IsClaimOpen() const {
  return !m_tournament->id.empty() && m_tournament->id == Prefs::GetString(Key(ClaimKey));
}

void GameSparksManager::FinishTournament(Result<int> callback) {
  const std::string id = m_tournament->id;
  const bool over = !IsUnread(ChallengeType::TOURNAMENT) && m_tournament->HasFinished();
  if (!IsConnected() || id.empty() || !over || isFinishingTournament) return callback(0, false);
  const bool again = IsClaimOpen();
  const bool settled = !again && IsTournamentPaid();  // only the backend still holds it
  if (!again && !settled) {
    Prefs::SetString(Key(ClaimKey), id);
    Prefs::SetInt(Key(ClaimLeagueKey), m_league);
  }
  isFinishingTournament = true;
  Send(LogEventRequest<"FINISH_TOURNAMENT">().Set("score", m_tournament->score), [=, this](Reply reply) {
    isFinishingTournament = false;
    const bool success = ProcessStandardResponse(reply);
    if (m_tournament->id != id) return callback(0, false);
    const int rank = m_tournament->rank;
    const bool answered = !reply.IsUnanswered();
    if (settled && answered) {
      EndClaim();
      return callback(0, true);
    }
    // A backend that has heard the claim before may refuse to hear it again.
    const bool heard = answered && (again || reply.MayBeDone()) && !reply.Errors().Has("NOT_FINISHED");
    if (!success && !heard) {
      if (answered) ForgetClaim();
      return callback(rank, false);
    }

    Wallet::Together([&] {  // the coins that the callback pays, and the marks that say so
      const bool paid = IsTournamentPaid();
      if (callback.Alive()) Prefs::SetString(Key(PaidKey), id);
      if (m_tournament->score < 1 && id != Prefs::GetString(Key("LAST_TOURNAMENT_SEEN")))
        EndClaim();  // who never looked at it neither wins nor loses a league
      else
        MoveLeague(rank);
      callback(paid ? 0 : rank, true);
    });
  });
}

// From the league in which it was played: a move that is repeated leads to the same one.
void GameSparksManager::MoveLeague(int rank) {
  const int played = Prefs::GetInt(Key(ClaimLeagueKey), m_league);
  const LeagueData& league = ServerRules().GetLeague(played);
  const int rows = int(m_tournament->leaderboard.size());
  const bool up = rank <= league.ToNextLeague();
  const bool down = league.ToPrevLeague() > 0 && rank >= rows - league.ToPrevLeague();
  if (rank < 1 || (!up && !down)) return EndClaim();

  const int next = played + (up ? 1 : -1);
  isFinishingTournament = true;
  Send(LogEventRequest<"SET_LEAGUE">().Set("league", next), [=, this, id = m_tournament->id](Reply reply) {
    isFinishingTournament = false;
    const bool success = ProcessStandardResponse(reply);
    // The next check tries again, for a refusal may pass. One that stays means that there is no such league, and
    // the claim must not keep the player out of the next tournament.
    constexpr int Tries = 3;
    if (reply.IsUnanswered() || (!success && ++refusedMoves < Tries)) return;
    if (success) {
      m_league = next;
      OnLeagueChanged(played, next);
    }
    if (m_tournament->id == id) EndClaim();
    OnTournamentChanged();
    SaveCache();
  });
}

void GameSparksManager::ForgetClaim() {
  Prefs::DeleteKey(Key(ClaimKey));
  Prefs::DeleteKey(Key(ClaimLeagueKey));
}

void GameSparksManager::EndClaim() {
  ForgetClaim();
  refusedMoves = 0;
  m_tournament->Reset();
}

void GameSparksManager::RestartTournament() {
  HybridDebug::Log(DebugLogType::Log, ">>RestartTournament");
  if (!m_tournament->HasTournament() || m_tournament->state == ChallengeState::NONE) return;
  HybridDebug::Log(DebugLogType::Log, ">>FinishTournament");
  m_tournament->state = ChallengeState::COMPLETE;
  FinishTournament();
  HybridDebug::Log(DebugLogType::Log, ">>CheckTournamentState");
  CheckTournamentState();
}
