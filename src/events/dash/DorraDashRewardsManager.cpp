#include "events/dash/DorraDashRewardsManager.h"

#include "data/Wallet.h"
#include "events/dash/DashEventManager.h"
#include "events/dash/TabReloadClaim.h"
#include "shell/PopupManager.h"
#include "shell/UIGenericPopUp.h"

DashRewardPrizeDataWrapper DorraDashRewardsManager::PrizeFor(int position, bool allStepsDone,
                                                             const DashConfig& rules) {
  DashRewardPrizeDataWrapper placing;
  placing.positionIndex = std::clamp(position - 1, 0, MaxPlayerIndexes);
  placing.prizeIndex = allStepsDone ? std::min(placing.positionIndex, MaxPrizesIndexs) : MaxPrizesIndexs;
  if (std::size_t(placing.prizeIndex) < rules.prizes.size())
    placing.awardedPrize = rules.prizes[std::size_t(placing.prizeIndex)];
  else
    HybridDebug::Log(DebugLogType::Warning,
                     "Trying to assign a prize of index: {} -failed in DorraDashRewardsManager",
                     placing.prizeIndex);
  return placing;
}

IPromise<> DorraDashRewardsManager::PayRewardsAndEndEvent() {
  const auto* board = dash.CurrentLeaderBoard();
  const auto* race = dash.CurrentTournamentConfiguration();
  if (paying || !board || !race) co_return;
  auto& stored = dash.PersistentState;
  const bool paidBefore = dash.ClaimDone() && !stored.Claiming();
  auto placing = PrizeFor(board->user.position, board->user.Steps() >= dash.LevelsPerEvent(), race->config);
  if (!dash.GamePlayManager.DoesUserDeservePrize()) {
    HybridDebug::Log(DebugLogType::Log,
                     "User does not deserve prize when attempting to claim in DorraDashRewardsManager");
    placing.awardedPrize.reset();
  }

  paying = true;
  if (!paidBefore) stored.SetClaiming(true);
  const bool claimed = co_await ClaimPrizes();
  paying = false;

  if (claimed) {
    Wallet::Together([&] {
      stored.SetJoinedTournament({});
      stored.SetClaiming(false);
      if (!paidBefore) _rewardController->GrantPrize(placing);
    });
    dash.ResetTournament();
  }
  const bool goodsDue = placing.awardedPrize && !placing.awardedPrize->skus.empty();
  if (!paidBefore) {
    if (claimed || !goodsDue)
      _rewardController->ShowPrize(placing);
    else
      OnClaimFailed();
  }
  dash.UpdateConfiguration();
}

IPromise<bool> DorraDashRewardsManager::ClaimPrizes() {
  auto& errors = dash.DorraDashTournament->LeadboardClaimError;
  failureExplained = false;
  const auto listener = errors.Add(*this, &DorraDashRewardsManager::TournamentClaimError);
  const bool claimed = co_await dash.Claim();
  errors.Remove(listener);
  co_return claimed;
}

void DorraDashRewardsManager::TournamentClaimError(const std::string&, const TournamentException& error) {
  const auto explain = [this](const std::string& key) {
    failureExplained = true;
    PopupManager::Instance()->Open(PopupName::GenericPopUp,
                                   UIGenericPopUpArg{key + "_TITLE", key + "_BODY", "OKAY"});
  };
  if (error.ErrorCode == DorraDashServerError::EventNotFinished) {
    dash.PersistentState.SetClaiming(false);  // no claim can have got through yet
    explain("TRY_AGAIN_EVENTFINISHED_ERROR");
  }
  if (error.ErrorCode == DorraDashServerError::InternalServerError) explain("TRY_AGAIN_INTSERVER_ERROR");
  HybridDebug::Log(DebugLogType::Warning, "[PlokieDash] Exception on Tournamnet Claim of type {}. {}",
                   EnumName(error.ErrorCode), error.what());
}

void DorraDashRewardsManager::OnClaimFailed() {
  if (!failureExplained && TabReloadClaim::Instance) TabReloadClaim::Instance->Open();
}
