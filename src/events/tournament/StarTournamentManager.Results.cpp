#include "data/state/ProgramState.h"
#include "data/state/SocialState.h"
#include "events/tournament/StarTournamentManager.h"
#include "analytics/DeltaDNAManager.h"
#include "data/DataManager.h"
#include "data/Wallet.h"
#include "economy/IBonusManager.h"
#include "engine/Prefs.h"
#include "framework/CoroutineExecutor.h"
#include "framework/HybridDebug.h"
#include "shell/IQueueManager.h"
#include "shell/PopupManager.h"

using enum StarTournamentState;

namespace {

constexpr auto SeenRunKey = "LAST_TOURNAMENT_SEEN";
// The id of a claimed run can come back with the server's copy of the map. It must not move the league again.
constexpr auto ClaimedRunKey = "starTournamentClaimedRun";

std::string RunOf(const Bonus& bonus) {
  const JsonValue& id = bonus.AdditionalData["runId"];
  if (id.Type() == JsonValue::Kind::TEXT) return id.Text();
  HybridDebug::Log(DebugLogType::Warning,
                   "Star tournament manager failed to get tournament ID from bonus {}, failed with error: {}",
                   bonus.Id, "its runId is no text");
  return {};
}

void SendRewardCollectedEvent(const std::vector<Bonus>& bonuses) {
  std::vector<RewardItemConfig> goods;
  for (auto& bonus : bonuses)
    for (auto& unit : bonus.SkuUnits) {
      if (std::in_range<int>(unit.SkuId) && Wallet::Find(Sku(unit.SkuId)))
        goods.push_back({Sku(unit.SkuId), unit.SkuData["amount"].Int()});
      else if (unit.SkuId != int(Sku::None))
        HybridDebug::Log(
            DebugLogType::Error,
            "Star tournament manager: add reward to bundle of type {} failed as type could not be found.",
            unit.SkuId);
    }
  DeltaDNAManager::EventTransactionReward("TOURNAMENT", Wallet::Sum(goods));
}

}  // namespace

// ---- At the start

// The setting is written with the invitation, the player's file only with its next save.
std::string StarTournamentManager::UnclaimedRun() {
  std::string id = Prefs::GetString(SeenRunKey);
  if (id.empty()) id = socialState.previousLeagueID;
  return id == Prefs::GetString(ClaimedRunKey) ? "" : id;
}

void StarTournamentManager::ClearSavedLeagueId() {
  socialState.previousLeagueID.clear();
  Prefs::SetString(SeenRunKey, "");
}

// There is no run to follow or to claim.
void StarTournamentManager::BeginAfresh() {
  ClearSavedLeagueId();
  state = None;
  current = previous = {};
  tournamentReady = startupResultsShown = true;
  CheckBonuses();
}

Routine StarTournamentManager::ShowStartupResults() {
  const std::string id = current.runId;
  while (true) {
    co_await Until([this] { return CanAsk(); });
    GetPreviousLeaderboardData(id, {});
    co_await Until([this] { return !isGettingPreviousLeaderboard; });
    if (!previous.rows.empty()) co_return ShowResultsTab();
    if (_contestService->IsRunUnknown(id)) co_return BeginAfresh();
    co_await Seconds(30);
  }
}

void StarTournamentManager::ShowResultsTab() {
  if (previous.own.reward < 1 || _bonusManager->HasStarTournamentBonus()) return QueueResults();
  waitingForBonus = true;
  previous = {};
}

// ---- The finished board

void StarTournamentManager::QueueResults() {
  waitingForBonus = false;
  _queueManager->AddToQueue(QueueTab::STAR_TOURNAMENT_REWARD, true);
}

void StarTournamentManager::ShowRewardPopup(bool forceShow) {
  if (!forceShow && !rewardChecks.Passes()) return;
  if (PopupManager::IsOpen(PopupName::UITournamentResults)) return;
  const std::vector<Bonus> bonuses = _bonusManager->StarTournamentBonuses();
  if (bonuses.empty()) return _bonusManager->GetAndCollectBonuses({}, 1);
  if (isGettingPreviousLeaderboard || programState.scene != "Map") return;
  if (!previous.rows.empty()) return QueueResults();
  if (const std::string id = RunOf(bonuses.front()); !id.empty())
    GetPreviousLeaderboardData(id, {*this, &StarTournamentManager::QueueResults});
}

void StarTournamentManager::PopulateResults(Callback<> onComplete) {
  if (CanAsk()) GetPreviousLeaderboardData(socialState.previousLeagueID, std::move(onComplete));
}

void StarTournamentManager::GetPreviousLeaderboardData(const std::string& runId, Callback<> onComplete) {
  isGettingPreviousLeaderboard = true;
  const auto onRows = [this, runId, onComplete](const std::optional<LeaderboardRows>& rows) {
    isGettingPreviousLeaderboard = false;
    if (!rows || rows->empty())
      return HybridDebug::Log(DebugLogType::Error,
                              "Could not retrieve data from previous tournament with tournament ID: {}",
                              runId);
    if (runId == Prefs::GetString(ClaimedRunKey)) return;
    previous = BoardOf(runId, *rows);
    onComplete();
  };
  _contestService->GetAllUsersWithRewardsFromRun({*this, onRows}, runId);
}

// The board in view may be from before the end, so one that was fetched as the final one counts first.
void StarTournamentManager::OnClickOpenReward() {
  if (socialState.previousLeagueID == current.runId && previous.runId != current.runId) previous = current;
}

StarTournamentResultState StarTournamentManager::GetLeagueChangeState() const {
  return _config->ResultOf(previous.own.rank, std::ssize(previous.rows));
}

// ---- Claiming

void StarTournamentManager::OnClickCollectReward() {
  const StarTournamentResultState result = GetLeagueChangeState();
  const Board claimed = std::exchange(previous, {});
  if (claimed.rows.empty()) return;
  if (state == Finished) state = Claim;

  bool moved = false;
  Wallet::Together([&] {
    moved = claimed.runId != Prefs::GetString(ClaimedRunKey) && ChangeLeague(result);
    Prefs::SetString(ClaimedRunKey, claimed.runId);
    ClearSavedLeagueId();
    DataManager::Instance()->SavePlayerFile();
  });
  startupResultsShown = true;
  tournamentReady = !moved;

  if (claimed.own.reward > 0 && _bonusManager->HasStarTournamentBonus()) {
    SendRewardCollectedEvent(_bonusManager->StarTournamentBonuses());
    CollectReward();
  } else if (state == Claim) {
    state = Claimed;
  }
  if (moved) JoinTournament();
}

// False: the player stays, as in the highest and the lowest league whoever would leave them.
bool StarTournamentManager::ChangeLeague(StarTournamentResultState result) {
  using enum StarTournamentResultState;
  using enum StarTournamentLeagues;
  const int step = result == PROMOTED ? 1 : result == DEMOTED ? -1 : 0;
  const auto league = StarTournamentLeagues(
      std::clamp(int(socialState.currentLeague) + step, int(TOURNAMENT_WOOD), int(TOURNAMENT_DIAMOND)));
  return std::exchange(socialState.currentLeague, league) != league;
}

void StarTournamentManager::CollectReward() {
  _bonusManager->CollectStarTournamentBonus({*this, &StarTournamentManager::OnCollected});
}

void StarTournamentManager::OnCollected(bool success) {
  if (success) {
    if (state == Claim) state = Claimed;
    return;
  }
  retry.Stop();
  retry = _coroutineExecutor->Run(RetryCollectReward());
}

Routine StarTournamentManager::RetryCollectReward() {
  co_await Seconds(5);
  while (!CanAsk()) co_await Seconds(1.5f);
  CollectReward();
}

// Prizes of runs whose results nobody will show are paid without a word.
void StarTournamentManager::CheckBonuses() {
  std::vector<Bonus> strays = _bonusManager->StarTournamentBonuses();
  std::erase_if(strays, [this](const Bonus& bonus) {
    const std::string id = RunOf(bonus);
    return id.empty() || id == current.runId || id == UnclaimedRun();
  });
  if (strays.empty()) return;
  SendRewardCollectedEvent(strays);
  _bonusManager->CollectBonuses(strays);
}
