#include "events/tournament/StarTournamentManager.h"

#include <charconv>

#include "backend/ILoginService.h"
#include "data/state/ProgressState.h"
#include "data/state/SocialState.h"
#include "economy/IBonusManager.h"
#include "engine/Prefs.h"
#include "engine/Scene.h"
#include "engine/Time.h"
#include "framework/CoroutineExecutor.h"
#include "framework/HybridDebug.h"
#include "framework/IInternetConnectivity.h"
#include "shell/MainManager.h"

using enum StarTournamentState;

namespace {

constexpr auto FinishDateKey = "starTournamentFinishDate";

// What can't be read is long past.
std::int64_t StoredFinishDate() {
  std::string text = Prefs::GetString(FinishDateKey);
  if (text.empty()) text = socialState.starTournamentFinishDateTime;
  std::int64_t date = 0;
  std::from_chars(text.data(), text.data() + text.size(), date);
  return date;
}

}  // namespace

StarTournamentManager::~StarTournamentManager() {
  startup.Stop();
  retry.Stop();
}

bool StarTournamentManager::Throttle::Passes() {
  if (Time::Real() < next) return false;
  next = Time::Real() + period;
  return true;
}

std::string StarTournamentManager::LeagueTag() { return std::string(EnumName(socialState.currentLeague)); }

bool StarTournamentManager::CanAsk() {
  return _internetConnectivity->IsOnline() && _loginService->IsAuthenticated();
}

bool StarTournamentManager::IsOver() const { return state == Finished || state == Claim || state == Claimed; }

bool StarTournamentManager::IsVisible() const {
  return progressState.worldLevelNum >= _config->MinLevel() && state != None && state != Joining &&
         state != Claimed;
}

StarTournamentManager::Board StarTournamentManager::BoardOf(const std::string& runId,
                                                            const LeaderboardRows& rows) {
  const auto own = std::ranges::find(rows, _loginService->UserId(), &LeaderboardRowData::id);
  return {runId, rows, own != rows.end() ? *own : LeaderboardRowData()};
}

void StarTournamentManager::Init() {
  isLocalDataReady = true;
  finishDate = StoredFinishDate();
  current.runId = socialState.previousLeagueID = UnclaimedRun();
  if (current.runId.empty()) return BeginAfresh();
  if (finishDate > Calendar::UtcMilliseconds()) {
    tournamentReady = startupResultsShown = true;
    return GetLeaderboardData();
  }
  startup = _coroutineExecutor->Run(ShowStartupResults());
  // No button leads to these results, and no new tournament begins before they are claimed.
  Scenes::OnLoaded().Add(*this, [this](const std::string& scene) {
    if (scene == "Map" && !startupResultsShown && !previous.rows.empty()) QueueResults();
  });
}

void StarTournamentManager::GetTournamentData() {
  if (!CanAsk() || !isLocalDataReady || !MainManager::UserNameSet()) return;
  if (state == None) {
    if (joins.Passes()) JoinTournament();
  } else if (state != Joining && state != Updating && refreshes.Passes()) {
    GetLeaderboardData();
  }
}

// ---- Joining

void StarTournamentManager::JoinTournament() {
  state = Joining;
  _contestService->GetAndJoinActiveRunOfTag({*this, &StarTournamentManager::OnJoined}, LeagueTag(), true);
}

// The call that joins still says that the player isn't in: the next one finds the run joined.
void StarTournamentManager::OnJoined(const std::optional<ContestRun>& run) {
  state = None;
  tournamentReady = true;
  if (!run)
    return HybridDebug::Log(DebugLogType::Warning,
                            "Could not retrieve Contest Service data with contest tag: {}", LeagueTag());
  if (run->runId != current.runId) current = {run->runId, {}, {}};
  UpdateFinishTime(run->timeToFinishMs);
  if (!run->joined) return;
  GetLeaderboardData();
  CheckBonuses();
}

void StarTournamentManager::UpdateFinishTime(std::int64_t millis) {
  finishDate = Calendar::UtcMilliseconds() + millis;
  socialState.starTournamentFinishDateTime = std::to_string(finishDate);
  Prefs::SetString(FinishDateKey, socialState.starTournamentFinishDateTime);
}

// ---- The running board

void StarTournamentManager::GetLeaderboardData() {
  if (!IsOver()) state = Updating;
  const auto onRun = [this, tag = LeagueTag()](const std::optional<ContestRun>& run) {
    if (!run)
      HybridDebug::Log(DebugLogType::Warning,
                       "Could not retrieve Contest finish timer data with contest tag: {}", tag);
    else if (run->runId == current.runId)  // the end of the next run would hide that this one is over
      UpdateFinishTime(run->timeToFinishMs);
  };
  const auto onRows = [this, id = current.runId](const std::optional<LeaderboardRows>& rows) {
    OnBoard(id, rows);
  };
  _contestService->GetAndJoinActiveRunOfTag({*this, onRun}, LeagueTag(), false);
  _contestService->GetAllUsersWithRewardsFromRun({*this, onRows}, current.runId);
}

void StarTournamentManager::OnBoard(const std::string& runId, const std::optional<LeaderboardRows>& rows) {
  if (runId != current.runId) return;
  if (state == Updating) state = Running;
  if (rows) {
    current = BoardOf(runId, *rows);
    return;
  }
  HybridDebug::Log(DebugLogType::Error, "Could not retrieve users for contest tag: {} with tournament ID: {}",
                   LeagueTag(), runId);
  if (_contestService->IsRunUnknown(runId)) BeginAfresh();
}

float StarTournamentManager::TimeToFinishSeconds() {
  if (state == Finished && (_bonusManager->HasStarTournamentBonus() || current.own.reward < 1)) state = Claim;
  if (state != Updating && state != Running) return 0;
  const std::int64_t remaining = finishDate - Calendar::UtcMilliseconds();
  if (remaining <= 0) {
    state = Finished;
    GetLeaderboardData();
    _bonusManager->GetAndCollectBonuses({}, 1);
  }
  return float(remaining) / 1000;
}
