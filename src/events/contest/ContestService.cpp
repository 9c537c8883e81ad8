#include "events/contest/ContestService.h"

#include "backend/UriQueryBuilder.h"
#include "framework/Async.h"
#include "framework/HybridDebug.h"

namespace {

constexpr int NoSuchRun[] = {400, 404, 410};  // servers differ in how they say it

struct ContestRuns {
  std::optional<std::vector<ContestRun>> contestRuns;
  void Bind(auto& f) { f("contestRuns", contestRuns); }
};

struct ContestRewardsSkusData {
  int amount = 0;
  void Bind(auto& f) { f("amount", amount); }
};

struct ContestRewardsSkus {
  int skuId = 0;
  std::optional<ContestRewardsSkusData> skuData;
  void Bind(auto& f) { f("skuId", skuId)("skuData", skuData); }
};

struct ContestRewards {
  std::optional<std::vector<ContestRewardsSkus>> skuList;
  void Bind(auto& f) { f("skuList", skuList); }
};

struct ContestPlayer {
  std::string userId, name;
  std::int64_t score = 0;
  int rank = 0;
  std::optional<ContestRewards> rewards;
  void Bind(auto& f) { f("userId", userId)("name", name)("score", score)("rank", rank)("rewards", rewards); }

  // Only the first of the goods counts, whatever it is.
  int Reward() const {
    if (!rewards || !rewards->skuList || rewards->skuList->empty()) return 0;
    const auto& data = rewards->skuList->front().skuData;
    return data ? std::max(data->amount, 0) : 0;
  }
};

struct ContestData {
  std::string runId;
  int totalPlayersCount = 0;
  std::optional<std::vector<ContestPlayer>> players;
  void Bind(auto& f) { f("runId", runId)("totalPlayersCount", totalPlayersCount)("players", players); }
};

// A callback that throws counts as a failure of the call, and hears of it.
template <class T>
void Report(const IPromise<std::optional<T>>& call, Callback<const std::optional<T>&> callback,
            const char* failure) {
  const auto failed = [=](const std::exception& error) {
    HybridDebug::LogError(failure, error);
    callback(std::nullopt);
  };
  call->Catch(Always, [=](const ExceptionPtr& error) { failed(*error); });
  call->Then(Always, [=](const std::optional<T>& result) {
    try {
      callback(result);
    } catch (const std::exception& error) {
      failed(error);
    }
  });
}

}  // namespace

void ContestService::GetAndJoinActiveRunOfTag(RunCallback OnComplete, const std::string& tag, bool join) {
  Report(ActiveRun(tag, join), OnComplete, "Could not get and join contest run");
}

void ContestService::GetTopUsersFromBoard(RowsCallback OnComplete, const std::string& runId,
                                          int numberOfPlayersToGet, int offsetFromTop) {
  const auto path = fmt::format("/board/players?offset={}&limit={}", offsetFromTop, numberOfPlayersToGet);
  const auto what = fmt::format("top users from board {} players: {}, offset: {}", runId,
                                numberOfPlayersToGet, offsetFromTop);
  Report(ReadBoard(runId, path, what), OnComplete, "Could not get users");
}

void ContestService::GetAllUsersFromRun(RowsCallback OnComplete, const std::string& runId) {
  Report(ReadBoard(runId, "/board/players", "board " + runId), OnComplete, "Could not get all contest users");
}

void ContestService::GetAllUsersWithRewardsFromRun(RowsCallback OnComplete, const std::string& runId) {
  Report(ReadBoard(runId, "/board/players-with-rewards", "board " + runId), OnComplete,
         "Could not get contest users with rewards");
}

void ContestService::GetUsersWindowingPlayer(RowsCallback OnComplete, const std::string& runId,
                                             int usersToParseAbovePlayer, int usersToParseBelowPlayer) {
  const int above = usersToParseAbovePlayer, below = usersToParseBelowPlayer;
  const auto path = fmt::format("/board/window/players?above={}&below={}", above, below);
  const auto what = fmt::format("windowed users from board {} above: {}, below: {}", runId, above, below);
  Report(ReadBoard(runId, path, what), OnComplete, "Could not get users");
}

IPromise<std::optional<ContestRun>> ContestService::ActiveRun(std::string tag, bool join) {
  HybridDebug::AddHistory("Get and join contest run of tag " + tag);
  const std::string url = ConstructBaseContestServiceUrl() + "/active?tags=" + UriUtil::Encode(tag);
  const auto response = co_await _httpService->GetStringResponseAsync({HttpMethod::Get, url}, {});
  const auto answer = _dtoFormatter->Deserialize<ContestRuns>(response.Content);
  if (!answer || !answer->contestRuns) co_return std::nullopt;
  HybridDebug::Log(DebugLogType::Log, "Found {} contest runs", answer->contestRuns->size());
  if (answer->contestRuns->empty()) co_return std::nullopt;

  const ContestRun run = answer->contestRuns->front();
  if (run.joined) HybridDebug::Log(DebugLogType::Log, "already joined {} contest run", run.runId);
  if (!run.joined && join && !co_await Join(run.runId)) co_return std::nullopt;
  co_return run;
}

IPromise<bool> ContestService::Join(std::string runId) {
  HybridDebug::Log(DebugLogType::Log, "Joining {} contest run", runId);
  std::string status = "null";
  try {
    const HttpRequest request(HttpMethod::Post, ConstructBaseContestServiceUrl(runId));
    const auto response = co_await _httpService->GetStringResponseAsync(request, {});
    status = std::to_string(response.StatusCode);
    HybridDebug::Log(DebugLogType::Log, "Joined contest run {}, response = {}", runId, status);
    if (response.IsSuccess()) co_return true;
  } catch (const NoResponseException&) {
    // Told below, as a refusal is.
  }
  HybridDebug::Log(DebugLogType::Error, "Could not join run in contest services, exited with status code: {}",
                   status);
  co_return false;
}

IPromise<std::optional<LeaderboardRows>> ContestService::ReadBoard(std::string runId, std::string path,
                                                                   std::string what) {
  unknownRuns.erase(runId);
  const HttpRequest request(HttpMethod::Get, ConstructBaseContestServiceUrl(runId) + path);
  const auto response = co_await _httpService->GetStringResponseAsync(request, {});
  HybridDebug::Log(DebugLogType::Log, "Got {}, response = {}", what, response.Content);
  if (std::ranges::count(NoSuchRun, response.StatusCode)) unknownRuns.insert(runId);
  co_return TryParseHttpResponseToContestData(response);
}

std::optional<LeaderboardRows> ContestService::TryParseHttpResponseToContestData(
    const HttpResponseWithStringContent& response) const {
  if (!response.IsSuccess()) {
    HybridDebug::Log(
        DebugLogType::Warning,
        "Could not parse leaderboard into displayable format. Status code: {} returned from server.",
        response.StatusCode);
    return std::nullopt;
  }
  const auto board = _dtoFormatter->Deserialize<ContestData>(response.Content);
  if (!board) {
    HybridDebug::Log(
        DebugLogType::Warning,
        "Could not parse leaderboard json into usable format. Data was null or could not be parsed: {}",
        response.Content);
    return std::nullopt;
  }
  if (!board->players) throw Exception("the board has no players");
  LeaderboardRows rows;
  for (const ContestPlayer& player : *board->players)
    rows.emplace_back(player.name, ScoreUtil::GetLevel(player.score), ScoreUtil::GetCups(player.score),
                      player.userId, player.rank, false, _loginService->IsUserIDMyID(player.userId),
                      player.Reward());
  return rows;
}

std::string ContestService::ConstructBaseContestServiceUrl(const std::string& runId) const {
  const std::string runs = _environment->BaseUrl() + "/contests-api/public/v1/runs";
  return runId.empty() ? runs : runs + "/" + UriUtil::Encode(runId);
}
