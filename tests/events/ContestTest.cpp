// The client of the contests against the server.
#include <gtest/gtest.h>

#include "events/IContestService.h"
#include "framework/ServiceLocator.h"
#include "play/OnlineGame.h"

namespace {

class ContestTest : public testing::Test, public Tracked {
 protected:
  ContestTest() { game.ToTitle(); }

  // Makes the call, and plays until it has answered.
  template <class T, class... P, class... A>
  std::optional<T> Ask(void (IContestService::*call)(Callback<const std::optional<T>&>, P...),
                       A... arguments) {
    std::vector<std::optional<T>> answers;
    const auto keep = [&](const std::optional<T>& answer) { answers.push_back(answer); };
    (Contests().*call)({*this, keep}, arguments...);
    game.play.Until([&] { return !answers.empty(); }, 120);
    EXPECT_EQ(answers.size(), 1u);
    return answers.at(0);
  }
  static IContestService& Contests() { return *ServiceLocator::Resolve<IContestService>(); }

  OnlineGame game{{.level = 4}};
};

TEST_F(ContestTest, JoinsOnlyWhenAskedAndReadsTheBoardInEveryWay) {
  const auto run = [&](bool join) {
    return Ask(&IContestService::GetAndJoinActiveRunOfTag, "TOURNAMENT_GOLD", join).value();
  };
  run(false);
  EXPECT_FALSE(run(true).joined);
  const ContestRun joined = run(true);
  EXPECT_TRUE(joined.joined);
  EXPECT_GT(joined.timeToFinishMs, 0);
  EXPECT_EQ(game.backend.Heard("POST /contests-api/public/v1/runs/TOURNAMENT_GOLD").size(), 1u);

  const auto all = Ask(&IContestService::GetAllUsersWithRewardsFromRun, joined.runId).value();
  ASSERT_EQ(all.size(), 50u);
  EXPECT_EQ(all.front().reward, 130);
  EXPECT_EQ(all.back().reward, 0);
  EXPECT_EQ(std::ranges::count(all, true, &LeaderboardRowData::isYou), 1);
  EXPECT_GE(all.front().score1, all.back().score1);
  EXPECT_LT(all.front().score1, 20);

  const auto page = Ask(&IContestService::GetTopUsersFromBoard, joined.runId, 3, 5).value();
  ASSERT_EQ(page.size(), 3u);
  EXPECT_EQ(page[0].rank, 6);
  const auto own = Ask(&IContestService::GetUsersWindowingPlayer, joined.runId, 0, 1).value();
  EXPECT_TRUE(own.at(0).isYou);
  EXPECT_EQ(own.at(0).rank, joined.user.value().rank);
}

TEST_F(ContestTest, AnswersNoneForWhatFailsAndTellsAnUnknownRunFromNoNetwork) {
  EXPECT_FALSE(Ask(&IContestService::GetAndJoinActiveRunOfTag, "no such&tags=GLOBAL", true));
  EXPECT_FALSE(Ask(&IContestService::GetAllUsersFromRun, "gone"));
  EXPECT_TRUE(Contests().IsRunUnknown("gone"));
  game.SetNetwork(false);
  EXPECT_FALSE(Ask(&IContestService::GetAllUsersFromRun, "gone"));
  EXPECT_FALSE(Contests().IsRunUnknown("gone"));
}

}  // namespace
