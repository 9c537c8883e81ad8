#include "game/AbsentServices.h"

#include "backend/ISignInWithApple.h"
#include "data/PlokConfigurations.h"
#include "economy/IAdsManager.h"
#include "economy/IDailyCalendarController.h"
#include "economy/IPiggyBankManager.h"
#include "economy/IPrivacyMetadata.h"
#include "events/IDashEventManager.h"
#include "events/IStarTournamentConfig.h"
#include "events/IStarTournamentManager.h"
#include "framework/ServiceLocator.h"
#include "shell/IQueueManager.h"
#include "shell/MainManager.h"
#include "shell/UIOverlay.h"

namespace {

// An answer to a button whose service is missing.
void NotHere() { UIOverlay::ShowFloatingText("TRY_LATER"); }

// The popup queue waits for whatever it has asked to open.
struct Queued {
  // The queue holds its services, so they don't hold the queue.
  static void NothingToShow() { ServiceLocator::Resolve<IQueueManager>()->OnContinueQueue(); }
};

struct NoCalendar final : IDailyCalendarController, Queued {
  void OpenPopup() override { NothingToShow(); }
};
struct NoPiggyBank final : IPiggyBankManager, Queued {
  int MaxBalance() const override { return 0; }
  int CurrentBalance() const override { return 0; }
  int UnlockedOnLevel() const override { return 0; }
  bool IsPurchasable() const override { return false; }
  bool ShouldShowMapUI() const override { return false; }
  bool ShouldShowGameUI() const override { return false; }
  int GetCoinsEarned(PiggyBankSource, int, int) const override { return 0; }
  void OpenPopup(bool) override { NothingToShow(); }
  int BonusLevelCoins() const override { return 0; }
  void ResetBonusLevelCoins() override {}
  int Break() override { return 0; }
};
struct NoDash final : IDashEventManager {
  bool PlayingInTournament() const override { return false; }
  void RestoreSavedTournament() override {}
  bool AValidTournamentEventExist() const override { return false; }
  bool DashBlocked() const override { return false; }
  const DashEventData* CurrrentEventData() const override { return nullptr; }
  const DashEventData* CurrentTournamentConfiguration() const override { return nullptr; }
  const PlokDashTournamentEvent* CurrentLeaderBoard() const override { return nullptr; }
};
struct NoStarTournament final : IStarTournamentManager, IStarTournamentConfig {
  void Init() override {}
  void GetTournamentData() override {}
  void ShowRewardPopup(bool) override {}
  void PopulateResults(Callback<>) override {}
  float TimeToFinishSeconds() override { return 0; }
  ::StarTournamentState StarTournamentState() const override { return ::StarTournamentState::None; }
  bool IsVisible() const override { return false; }
  bool IsLocalDataReady() const override { return false; }
  bool StartupResultsShown() const override { return false; }
  bool TournamentReady() const override { return false; }
  bool WaitingForBonus() const override { return false; }
  bool IsGettingPreviousLeaderboard() const override { return false; }
  std::string TournamentID() const override { return {}; }
  std::int64_t CurrentRank() const override { return 0; }
  int CurrentScore() const override { return 0; }
  const std::vector<LeaderboardRowData>& previousLeaderboardRowData() const override { return nobody; }

  int MinLevel() const override { return MainManager::configurations().StarTournament()->minLevel; }

  std::vector<LeaderboardRowData> nobody;
};
struct NoPrivacyMetadata final : IPrivacyMetadata {
  void SetMetadata(const std::string&, const std::string&, const std::string&) override {}
};
struct NoAppleAccount final : ISignInWithApple {
  void Login() override { NotHere(); }
  ::LoginState LoginState() const override { return ::LoginState::None; }
  std::string UserTokenString() const override { return {}; }
};

}  // namespace

void RegisterAbsentServices(ContainerBuilder& builder) {
  builder.StandIn<NoCalendar>().As<IDailyCalendarController>();
  builder.StandIn<NoPiggyBank>().As<IPiggyBankManager>();
  builder.StandIn<NoDash>().As<IDashEventManager>();
  builder.StandIn<NoStarTournament>().As<IStarTournamentManager>().As<IStarTournamentConfig>();
  builder.StandIn<NoAds>().As<IAdsManager>();
  builder.StandIn<NoPrivacyMetadata>().As<IPrivacyMetadata>();
  builder.StandIn<NoAppleAccount>().As<ISignInWithApple>();
}
