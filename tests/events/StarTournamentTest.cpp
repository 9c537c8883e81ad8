// The star tournament, played by taps against the server.
#include "Recorded.h"
#include "data/PlokConfigurations.h"
#include "data/PlokPlayerProgress.h"
#include "data/state/SocialState.h"
#include "engine/Prefs.h"
#include "events/IStarTournamentManager.h"
#include "events/SeasonGame.h"
#include "events/UITournamentButton.h"
#include "shell/MainManager.h"

namespace {

using enum StarTournamentLeagues;

constexpr const char *MapButton = "Tournament/Plate", *Accept = "UIJoinTournament/Continue",
                     *CloseBoard = "UITournament/Continue", *Claim = "UITournamentResults/Claim";

class StarTournamentTest : public SeasonGame {
 protected:
  static IStarTournamentManager& Tournament() { return *ServiceLocator::Resolve<IStarTournamentManager>(); }
  static int CoinsOwned() { return MainManager::userProgress().Inventory()->coins; }

  // So far ahead that nobody catches up.
  void JoinAndLead() {
    Start(20, false);
    Tap(Accept);
    ComeTo(40);
  }
};

TEST_F(StarTournamentTest, FromTheInvitationThroughTwoSeasons) {
  JoinAndLead();
  Tap(MapButton);
  ASSERT_TRUE(Play().Until([] { return Tournament().CurrentRank() == 1; }, 35));
  Play().Play(1.5);
  EXPECT_EQ(Play().Label("OwnTab/Own/Rank"), "1");
  EXPECT_EQ(Play().Label("OwnTab/Own/Score"), "40");
  EXPECT_TRUE(Play().Shows("OwnTab/Own/Up"));
  Tap("UITournament/Info");
  Tap("UITournamentInfo/Continue");
  Tap("UITournament/LeagueHelp");
  Play().Play(0.5);
  EXPECT_EQ(Play().Label("UILeagueHelp/First/Coins"), "60");
  Tap("UILeagueHelp/Close");
  Tap(CloseBoard);

  Restart(60);
  ASSERT_TRUE(Comes(MapButton));
  EXPECT_FALSE(Comes(Accept, 2));

  // The first season ends on the map.
  {
    Recorded recorded;
    game->Skip(OnlineGame::Day);
    Tap(Claim, 40);
    EXPECT_TRUE(Play().Until([] { return CoinsOwned() == Coins + 60; }));
    EXPECT_EQ(recorded.Rewards(), (Recorded::Gifts{{"TOURNAMENT", {.coins = 60}}}));
  }
  EXPECT_EQ(socialState.currentLeague, TOURNAMENT_BRONZE);
  ASSERT_TRUE(Comes(Accept));
  EXPECT_EQ(Play().Label("UIJoinTournament/League"), "Bronze League");
  Tap(Accept);

  // The second ends while the player is away.
  ComeTo(60);
  Restart(OnlineGame::Day);
  ASSERT_TRUE(Comes(Claim, 40));
  EXPECT_TRUE(Play().Shows("UITournamentResults/Promoted"));
  Tap(Claim);
  EXPECT_TRUE(Comes(Accept));
  EXPECT_EQ(socialState.currentLeague, TOURNAMENT_SILVER);
  EXPECT_EQ(CoinsOwned(), Coins + 60 + 80);
}

TEST_F(StarTournamentTest, ResultsLeftUnclaimedComeBackAndMoveTheLeagueOnce) {
  JoinAndLead();
  const std::string run = Tournament().TournamentID();
  Tap(MapButton);
  ASSERT_TRUE(Play().Until([] { return Tournament().CurrentRank() == 1; }, 35));
  Tap(CloseBoard);
  game->Skip(OnlineGame::Day);
  Tap("UITournamentResults/Close", 70);

  game->backend->Fail("players-with-rewards", {.status = 500});
  Restart();
  ASSERT_TRUE(Comes(Claim, 70));
  game->backend->Fail("collect", {.status = 500, .times = server::Fault::Always});
  Tap(Claim);
  Play().Play(1);
  EXPECT_EQ(CoinsOwned(), Coins);
  game->backend->Mend();
  EXPECT_TRUE(Play().Until([] { return CoinsOwned() == Coins + 60; }, 7));

  // As after a merge with an older copy of the map.
  socialState.previousLeagueID = run;
  DataManager::Instance()->SavePlayerFile();
  Restart(OnlineGame::Day);
  EXPECT_TRUE(Comes(Accept));
  EXPECT_EQ(socialState.currentLeague, TOURNAMENT_BRONZE);
}

TEST_F(StarTournamentTest, TheLastWithoutAPrizeClaimsByTheButtonAndGoesDown) {
  Start(19, false);
  socialState.currentLeague = TOURNAMENT_DIAMOND;
  MainManager::configurations().StarTournament()->leagues.back().rankToPreviousLeague = 50;
  ComeTo(20);
  Tap(Accept);
  ASSERT_TRUE(Comes(MapButton));
  game->Skip(OnlineGame::Day);
  ASSERT_TRUE(Play().Until([] { return UITournamentButton::Instance->GetRewardReadyActive(); }, 40));
  Tap(MapButton);
  Tap(CloseBoard);
  EXPECT_TRUE(Play().Shows("UITournamentResults/Demoted"));
  Tap(Claim);
  EXPECT_EQ(socialState.currentLeague, TOURNAMENT_RUBY);
  EXPECT_EQ(CoinsOwned(), Coins);
}

TEST_F(StarTournamentTest, ARunThatTheServerDoesNotKnowIsForgotten) {
  JoinAndLead();
  for (double away : {60.0, OnlineGame::Day}) {
    Prefs::SetString("LAST_TOURNAMENT_SEEN", "gone");
    Restart(away);
    Tap(Accept);
  }
}

TEST_F(StarTournamentTest, TheRankOnTheButtonWaitsForTheLastStar) {
  JoinAndLead();
  ASSERT_TRUE(Comes(MapButton));
  socialState.userName.clear();  // the map stops telling the button
  auto& button = *UITournamentButton::Instance;
  button.SetRank(9);
  button.ProgramRankChange();
  button.SetRank(7);
  Play().Play(1);
  button.ProgramRankChange();
  button.SetRank(6);
  Play().Play(1);
  EXPECT_EQ(Play().Label("Tournament/Place"), "9");
  Play().Play(0.6);
  EXPECT_EQ(Play().Label("Tournament/Place"), "6");
  button.SetRank(0);
  EXPECT_FALSE(Play().Shows("Tournament/Place"));
}

TEST_F(StarTournamentTest, WhereARankLeads) {
  Start(4, false);
  MainManager::configurations().StarTournament()->leagues = {{"tournament_gold", 5, 10}};
  using enum StarTournamentResultState;
  const struct {
    StarTournamentLeagues league;
    int rank, rows;
    StarTournamentResultState result;
  } cases[] = {{TOURNAMENT_GOLD, 5, 20, PROMOTED}, {TOURNAMENT_GOLD, 10, 20, NO_CHANGE},
               {TOURNAMENT_GOLD, 11, 20, DEMOTED}, {TOURNAMENT_GOLD, 0, 7, NO_CHANGE},
               {TOURNAMENT_RUBY, 3, 7, PROMOTED},  {TOURNAMENT_RUBY, 4, 15, DEMOTED},
               {TOURNAMENT_RUBY, 8, 20, NO_CHANGE}};  // ruby has no entry: 3 up, 12 down
  for (auto& c : cases) {
    socialState.currentLeague = c.league;
    EXPECT_EQ(ServiceLocator::Resolve<IStarTournamentConfig>()->ResultOf(c.rank, c.rows), c.result)
        << c.rank << " of " << c.rows;
  }
}

}  // namespace
