#include "events/tournament/StarTournamentManager.h"
#include "analytics/DeltaDNAManager.h"
#include "data/DataManager.h"
#include "data/Wallet.h"
#include "data/state/ProgramState.h"
#include "data/state/SocialState.h"
#include "economy/IBonusManager.h"
#include "events/tournament/TournamentMemory.h"
#include "framework/CoroutineExecutor.h"
#include "framework/HybridDebug.h"
#include "shell/IQueueManager.h"
#include "shell/PopupManager.h"

using enum StarTournamentState;

namespace {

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

Routine StarTournamentManager::ShowStartupResults() {
  emptyBoards = 0;
  while (previous.rows.empty()) {
    co_await Until([this] { return CanAsk() && resultFetches.Passes(); });
    GetFinishTime();
    GetPreviousLeaderboardData(current.runId, {});
    co_await Until([this] { return !isGettingPreviousLeaderboard; });
    if (_contestService->IsRunUnknown(current.runId) || emptyBoards >= MostEmptyBoards)
      co_return BeginAfresh();
  }
  waitingForBonus = WaitsForPrize(previous);
  if (waitingForBonus) co_await Until([this] { return !WaitsForPrize(previous); });
  QueueResults();
}

// ---- The finished board

bool StarTournamentManager::WaitsForPrize(const Board& board) {
  return board.own.reward > 0 && !_bonusManager->HasStarTournamentBonus() &&
         fruitlessRewardChecks < MostRewardChecks;
}

void StarTournamentManager::QueueResults() {
  waitingForBonus = false;
  _queueManager->AddToQueue(QueueTab::STAR_TOURNAMENT_REWARD, true);
}

void StarTournamentManager::ShowRewardPopup(bool forceShow) {
  if (!forceShow && !rewardChecks.Passes()) return;
  if (PopupManager::IsOpen(PopupName::UITournamentResults)) return;
  CheckBonuses();  // the prize of an older run must not bring that run's results
  const std::vector<Bonus> bonuses = _bonusManager->StarTournamentBonuses();
  if (bonuses.empty()) {
    if (CanAsk() && (waitingForBonus || current.isFinal)) fruitlessRewardChecks++;
    return _bonusManager->GetAndCollectBonuses({}, 1);
  }
  if (isGettingPreviousLeaderboard || programState.scene != SceneName::Map) return;
  if (!previous.rows.empty()) return QueueResults();
  if (const std::string id = RunOf(bonuses.front()); !id.empty())
    GetPreviousLeaderboardData(id, {*this, &StarTournamentManager::QueueResults});
}

// The map asks every second until the results are there.
void StarTournamentManager::PopulateResults(Callback<> onComplete) {
  const std::string id = TournamentMemory::UnclaimedRun();
  if (!id.empty() && CanAsk() && resultFetches.Passes())
    GetPreviousLeaderboardData(id, std::move(onComplete));
}

void StarTournamentManager::GetPreviousLeaderboardData(const std::string& runId, Callback<> onComplete) {
  isGettingPreviousLeaderboard = true;
  const auto onRows = [this, runId, onComplete](const std::optional<LeaderboardRows>& rows) {
    isGettingPreviousLeaderboard = false;
    if (rows && rows->empty()) emptyBoards++;
    if (!rows || rows->empty())
      return HybridDebug::Log(DebugLogType::Error,
                              "Could not retrieve data from previous tournament with tournament ID: {}",
                              runId);
    const bool runsOn = runId == current.runId && (state == Running || state == Updating);
    if (runsOn || TournamentMemory::IsClaimed(runId)) return;
    previous = BoardOf(runId, *rows, true);
    onComplete();
  };
  _contestService->GetAllUsersWithRewardsFromRun({*account, onRows}, runId);
}

void StarTournamentManager::OnClickOpenReward() {
  if (current.isFinal && TournamentMemory::UnclaimedRun() == current.runId) previous = current;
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
    moved = !TournamentMemory::IsClaimedElsewhere() && ChangeLeague(result);
    TournamentMemory::NoteClaimed(claimed.runId);
    TournamentMemory::ForgetUnclaimedRun();
    DataManager::Instance()->SavePlayerFile();
  });
  startupResultsShown = true;
  tournamentReady = !moved;
  fruitlessRewardChecks = 0;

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
  _bonusManager->CollectStarTournamentBonus({*account, [this](bool success) { OnCollected(success); }});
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

// Prizes of runs whose results nobody will show, or which came after the claim, are paid without a word.
void StarTournamentManager::CheckBonuses() {
  std::vector<Bonus> strays = _bonusManager->StarTournamentBonuses();
  std::erase_if(strays, [this](const Bonus& bonus) {
    const std::string id = RunOf(bonus);
    if (id.empty()) return true;
    return !TournamentMemory::IsClaimed(id) &&
           (id == current.runId || id == TournamentMemory::UnclaimedRun());
  });
  if (strays.empty()) return;
  SendRewardCollectedEvent(strays);
  _bonusManager->CollectBonuses(strays);
}
