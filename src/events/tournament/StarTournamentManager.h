// The cycle of the star tournament: joins the run of the player's league, follows its board and its time, and
// when it is over brings its results, collects the prize and moves the player up or down.
//   StarTournamentManager.cpp           the start, the account, joining, the running board
//   StarTournamentManager.Results.cpp   the finished board, the prize, the change of league
#pragma once

#include <optional>

#include "economy/Bonus.h"
#include "engine/Component.h"
#include "events/IContestService.h"
#include "events/IStarTournamentManager.h"
#include "framework/ServiceLocator.h"

class IBonusManager;
class ICoroutineExecutor;
class IInternetConnectivity;
class ILoginService;
class IQueueManager;

class StarTournamentManager final : public IStarTournamentManager, public Tracked {
 public:
  ~StarTournamentManager() override;

  void Init() override;
  void GetTournamentData() override;
  void FollowTime() override;
  void ShowRewardPopup(bool forceShow) override;
  void PopulateResults(Callback<> onComplete) override;
  void OnClickOpenReward() override;
  void OnClickCollectReward() override;

  ::StarTournamentState StarTournamentState() const override { return state; }
  StarTournamentResultState GetLeagueChangeState() const override;
  float TimeToFinishSeconds() const override;
  bool IsVisible() const override;
  bool IsLocalDataReady() const override { return isLocalDataReady; }
  bool StartupResultsShown() const override { return startupResultsShown; }
  bool TournamentReady() const override { return tournamentReady; }
  bool WaitingForBonus() const override { return waitingForBonus; }
  bool IsGettingPreviousLeaderboard() const override { return isGettingPreviousLeaderboard; }

  std::string TournamentID() const override { return current.runId; }
  std::int64_t CurrentRank() const override { return current.own.rank; }
  int CurrentScore() const override { return current.own.score2; }
  const LeaderboardRows& leaderboardRowData() const override { return current.rows; }
  const LeaderboardRows& previousLeaderboardRowData() const override { return previous.rows; }

 private:
  struct Board {
    std::string runId;
    LeaderboardRows rows;
    LeaderboardRowData own;  // rank 0: the player isn't on it
    bool isFinal = false;    // it was asked for after the run's end
  };
  struct Throttle {
    double period, next = 0;  // seconds of real time
    bool Passes();
  };

  // A prize that hasn't come with so many checks was collected on another device.
  static constexpr int MostRewardChecks = 3;
  // A run whose results are always without players is one that the server has forgotten.
  static constexpr int MostEmptyBoards = 3;

  static std::string LeagueTag();
  bool CanAsk();
  bool IsOver() const;
  Board BoardOf(const std::string& runId, const LeaderboardRows& rows, bool isFinal);

  void Resume();
  void BeginAfresh();
  void OnLogin();
  Routine ResumeWithTheNewRecords();

  void JoinTournament();
  void OnJoined(const std::optional<ContestRun>& run);
  void GetLeaderboardData();
  void OnBoard(const std::string& runId, const std::optional<LeaderboardRows>& rows, bool askedAfterEnd);
  void GetFinishTime();
  void UpdateFinishTime(std::int64_t millis);
  void RunOn();

  Routine ShowStartupResults();
  bool WaitsForPrize(const Board& board);
  void QueueResults();
  void GetPreviousLeaderboardData(const std::string& runId, Callback<> onComplete);
  void CheckBonuses();
  void CollectReward();
  void OnCollected(bool success);
  Routine RetryCollectReward();
  bool ChangeLeague(StarTournamentResultState result);

  LazySLV<ILoginService> _loginService;
  LazySLV<IContestService> _contestService;
  LazySLV<IQueueManager> _queueManager;
  LazySLV<IStarTournamentConfig> _config;
  LazySLV<ICoroutineExecutor> _coroutineExecutor;
  LazySLV<IInternetConnectivity> _internetConnectivity;
  LazySLV<IBonusManager> _bonusManager;

  ::StarTournamentState state = ::StarTournamentState::None;
  Board current, previous;
  std::int64_t finishDate = 0;  // of `current`, in milliseconds since 1970
  Throttle joins{10}, refreshes{30}, rewardChecks{30}, resultFetches{30};
  int fruitlessRewardChecks = 0, emptyBoards = 0;
  std::optional<Tracked> account{std::in_place};  // owns the calls under way, whose answers end with it
  RoutineHandle startup, retry;
  bool isLocalDataReady = false, startupResultsShown = false, tournamentReady = false;
  bool waitingForBonus = false, isGettingPreviousLeaderboard = false;
};
