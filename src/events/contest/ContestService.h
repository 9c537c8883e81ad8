// Speaks to the backend's contest service with the player's session, and turns its boards into rows. One for
// the whole game, so a call goes on when the screen that made it is gone.
#pragma once

#include <set>

#include "backend/IDtoFormatter.h"
#include "backend/IHttpService.h"
#include "backend/ILoginService.h"
#include "backend/IZkvEnvironment.h"
#include "events/IContestService.h"
#include "framework/ServiceLocator.h"

class ContestService final : public IContestService, public Tracked {
 public:
  void GetAndJoinActiveRunOfTag(RunCallback OnComplete, const std::string& tag, bool join) override;
  void GetTopUsersFromBoard(RowsCallback OnComplete, const std::string& runId, int numberOfPlayersToGet,
                            int offsetFromTop) override;
  void GetAllUsersFromRun(RowsCallback OnComplete, const std::string& runId) override;
  void GetAllUsersWithRewardsFromRun(RowsCallback OnComplete, const std::string& runId) override;
  void GetUsersWindowingPlayer(RowsCallback OnComplete, const std::string& runId, int usersToParseAbovePlayer,
                               int usersToParseBelowPlayer) override;
  bool IsRunUnknown(const std::string& runId) const override { return unknownRuns.contains(runId); }

 private:
  IPromise<std::optional<ContestRun>> ActiveRun(std::string tag, bool join);
  IPromise<bool> Join(std::string runId);
  // `what` names the read in the log.
  IPromise<std::optional<LeaderboardRows>> ReadBoard(std::string runId, std::string path, std::string what);
  std::optional<LeaderboardRows> TryParseHttpResponseToContestData(
      const HttpResponseWithStringContent& response) const;
  std::string ConstructBaseContestServiceUrl(const std::string& runId = {}) const;

  LazySLV<IZkvEnvironment> _environment;
  LazySLV<IAuthorizedHttpService> _httpService;
  LazySLV<IDtoFormatter> _dtoFormatter;
  LazySLV<ILoginService> _loginService;
  std::set<std::string> unknownRuns;
};
