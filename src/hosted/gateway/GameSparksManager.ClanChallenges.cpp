// What a clan plays together: its task, its tournament, and the members' board linked to that.
#include "hosted/gateway/Gateway.h"

using enum ChallengeType;

bool GameSparksManager::HasClanMates() const { return HasClanData() && m_clan->members.size() > 1; }

bool GameSparksManager::IsAmong(const std::vector<std::string>& members) const {
  return std::ranges::find(members, m_playerId) != members.end();
}

// The clan is read again afterwards: what is over has left its record, and the next one can begin.
void GameSparksManager::ConsumeReward(std::string GameSparksManager::*marker, Text key, Done callback) {
  if ((this->*marker).empty()) return callback(false);
  auto consumed = [=, this](bool success) {
    callback(success);
    if (!success) return;
    (this->*marker).clear();
    if (HasClan()) GetMyClan();
  };
  SetPrivateData(key, {}, {*this, consumed});
}

// ---- The task

void GameSparksManager::GetClanTask(Result<std::shared_ptr<ClanTaskData>> callback) {
  if (!m_clan || m_clan->clanTask->id.empty()) return callback(nullptr, false);
  ReadChallenge(CLAN_TASK, m_clan->clanTask->lastEvent, [=, this](Reply reply, bool held) {
    const bool success = ProcessResponseSilent(reply);
    if (!held) return callback(nullptr, false);
    const auto task = m_clan->clanTask;
    if (success) {
      task->Parse(reply.ScriptData());
      if (IsAmong(task->members)) PostOfflineChallengePoints(task->id, CLAN_TASK);
    } else if (reply.Errors().Has("NO_DATA")) {
      task->Reset();
    } else {
      return callback(task, false);
    }
    SaveCache();
    OnClanTaskChanged();
    callback(task, success);
  });
}

void GameSparksManager::CreateClanTask(Result<Text> callback) { CreateClanTask(0, {}, callback); }

void GameSparksManager::CreateClanTask(int scoreToWin, Text taskType, Result<Text> callback) {
  if (!HasClanMates()) return callback({}, false);
  if (!CheckCanJoinChallenge(callback)) return;
  LogEventRequest<"CREATE_CLAN_TASK"> request;
  request.Set("scoreToWin", scoreToWin).Set("taskType", OrNone(taskType)).Set("force", 0);
  Send(request, [=, this](Reply reply) {
    const std::string id = TakeJoinReply(reply, CLAN_TASK);
    if (!id.empty()) GetClanTask();
    callback(id, !reply.HasErrors());
  });
}

void GameSparksManager::PostToClanTask(int points, Done callback) {
  if (!m_clan || m_clan->clanTask->id.empty()) return callback(false);
  if (!IsAmong(m_clan->clanTask->members)) return callback(true);
  PostToChallenge(points, m_clan->clanTask->id, CLAN_TASK, callback);
}

void GameSparksManager::FinishClanTask(Done callback) {
  if (!m_clan || m_clan->clanTask->id.empty()) return callback(false);
  const auto task = m_clan->clanTask;
  Send(LogEventRequest<"FINISH_CLAN_TASK">().Set("challengeId", task->id),
       [=, this, id = task->id](Reply reply) {
         if (ProcessStandardResponse(reply, callback) && task->id == id)
           task->state = ChallengeState::COMPLETE;
       });
}

void GameSparksManager::ConsumeClanTaskReward(Done callback) {
  ConsumeReward(&GameSparksManager::m_lastClanTask, ClanTaskKey, callback);
}

// ---- The tournament

void GameSparksManager::JoinClanTournament(Result<Text> callback) {
  if (!HasClanData()) return callback({}, false);
  JoinClanTournament(m_clan->clanTournament->GetMatchmakingPower(), callback);
}

void GameSparksManager::JoinClanTournament(int matchmakingScore, Result<Text> callback) {
  if (!HasClanMates()) return callback({}, false);
  if (!CheckCanJoinChallenge(callback)) return;
  LogEventRequest<"JOIN_CLAN_TOURNAMENT"> request;
  request.Set("matchmakingPower", matchmakingScore).Set("force", 0);
  Send(request, [=, this](Reply reply) {
    const std::string id = TakeJoinReply(reply, CLAN_TOURNAMENT);
    // The linked board and the master stand only in the clan's record, whose read brings the tournament too.
    if (!id.empty()) GetMyClan();
    callback(id, !reply.HasErrors());
  });
}

void GameSparksManager::GetClanTournament(Result<std::shared_ptr<ClanTournamentData>> callback) {
  if (!m_clan || m_clan->clanTournament->id.empty()) return callback(nullptr, false);
  ReadChallenge(CLAN_TOURNAMENT, m_clan->clanTournament->lastEvent, [=, this](Reply reply, bool held) {
    const bool success = ProcessResponseSilent(reply);
    if (!held) return callback(nullptr, false);
    const auto tournament = m_clan->clanTournament;
    if (success) {
      tournament->Parse(reply.ScriptData());
      tournament->Refresh();

      // The quieter the board, the rarer the polls.
      const auto& rules = ServerRules();
      const bool news = !reply.ScriptData().Has(ChallengeData::UP_TO_DATE);
      const float longer = std::max(0.0f, std::min(m_clanCheckStepOff + rules.StepOff(), rules.MaxStepOff()));
      m_clanCheckStepOff = news ? 0 : longer;
      m_nextClanCheck = Time::Real() + rules.ClanTournamentDeltaTime() + m_clanCheckStepOff;

      if (IsAmong(m_clan->linkedTournament->members))
        PostOfflineChallengePoints(tournament->id, CLAN_TOURNAMENT);
      if (news && (tournament->IsRunning() || tournament->state == ChallengeState::COMPLETE))
        GetLinkedTournament();
      OnClanTournamentChanged();
    } else if (reply.Errors().Has("NO_DATA")) {
      tournament->Reset();
      OnClanTournamentChanged();
    }
    callback(tournament, success);
  });
}

void GameSparksManager::GetLinkedTournament(Done callback) {
  if (!m_clan || m_clan->linkedTournament->id.empty()) return callback(false);
  ReadChallenge(LINKED, 0, [=, this](Reply reply, bool held) {
    if (!ProcessStandardResponse(reply) || !held) return callback(false);
    const auto linked = m_clan->linkedTournament;
    linked->Parse(reply.ScriptData());
    linked->Refresh();
    if (IsAmong(linked->members)) {
      PostOfflineChallengePoints(linked->id, LINKED);
      // After a start of the game only this read tells that the player takes part.
      PostOfflineChallengePoints(m_clan->clanTournament->id, CLAN_TOURNAMENT);
    }
    SaveCache();  // points won offline find their challenge by the cached ids
    OnClanTournamentChanged();
    callback(true);
  });
}

void GameSparksManager::PostToClanTournament(int points, Done callback) {
  if (!m_clan) return callback(false);
  const auto tournament = m_clan->clanTournament;
  const auto linked = m_clan->linkedTournament;
  if (tournament->id.empty() || linked->id.empty() || linked->members.empty()) return callback(false);
  if (!IsAmong(linked->members)) return callback(true);
  PostToChallenge(points, linked->id, LINKED);
  PostToChallenge(points, tournament->id, tournament->postAsId, CLAN_TOURNAMENT, callback);
}

void GameSparksManager::CheckClanTournamentState() {
  if (!HasClanData()) return;
  const auto tournament = m_clan->clanTournament;
  if (Time::Real() > m_nextClanCheck) {
    m_nextClanCheck = Time::Real() + ServerRules().ClanTournamentDeltaTime() + m_clanCheckStepOff;
    GetClanTournament();
  }
  if (tournament->IsReadyToStart() && CheckCanJoinChallenge())
    Send(LogEventRequest<"START_CLAN_TOURNAMENT">().Set("challengeId", tournament->id));
}

void GameSparksManager::FinishClanTournament(Done callback) {
  Send(LogEventRequest<"FINISH_CLAN_TOURNAMENT">(), [=, this](Reply reply) {
    if (ProcessStandardResponse(reply, callback)) GetClanTournament();
  });
}

void GameSparksManager::ConsumeClanTournamentReward(Done callback) {
  ConsumeReward(&GameSparksManager::m_lastClanTournament, ClanTournamentKey, callback);
}

void GameSparksManager::OnLinkedTournamentChanged(const GSData& message) {
  // Points count from this news on, however long the reads take that follow it.
  const bool begins = m_clan->clanTournament->state == ChallengeState::ISSUED &&
                      StringToState(message["challenge"]["state"].Text()) == ChallengeState::RUNNING;
  if (begins) m_clan->clanTournament->state = ChallengeState::RUNNING;
  if (IsUnread(LINKED)) return GetClanTournament();
  GSMessageToChallengeData(message, *m_clan->linkedTournament);
  const int sum = Lists::Sum(m_clan->linkedTournament->leaderboard);
  for (LeaderboardRowData& row : m_clan->clanTournament->leaderboard)
    if (row.clanId == m_clanId) row.score1 = sum;
  // Its dates and its end would else come with the next poll, minutes away.
  if (begins || m_clan->linkedTournament->state != m_clan->clanTournament->state) GetClanTournament();
  OnClanTournamentChanged();
}
