// One player with two devices, which take turns. What can also become less goes by who changed it last.
#include "data/PlokConfigurations.h"
#include "data/PlokPlayerProgress.h"
#include "data/records/PlokMap.h"
#include "data/records/StarTournamentJson.h"
#include "data/state/LevelState.h"
#include "data/state/ProgramState.h"
#include "events/SeasonGame.h"
#include "events/UITournamentButton.h"
#include "map/Map.h"
#include "shell/MainManager.h"

namespace {

using enum StarTournamentLeagues;

constexpr const char *Accept = "UIJoinTournament/Continue", *Claim = "UITournamentResults/Claim";

class Devices : public SeasonGame {
 protected:
  void Change(double away = 0) {
    game->ChangeDevice(away);
    game->ToMap();
    Play().Play(3);  // the server's copy is merged in
  }
  void GiveALevelUp() {
    Map::Instance->SelectLevel(levelState.currentLevel, 0, true);
    Tap("TabLevelInfoPlay/Play");
    ASSERT_TRUE(Play().Until([] { return programState.scene == SceneName::Game; }));
    Play().Play(10);
    Tap("TapAnywhere");  // the mascot explains a new brick
    Play().Play(3);
    Play().Back();
    Tap("TabGameLevelQuit/Yes");  // nothing was thrown: only the hat is at stake
  }
};

TEST_F(Devices, AHatThatWasLostOnOneIsEmptyOnTheOther) {
  Start(21, false);
  Tap(Accept);
  hatTrickState.hatTrickItems = 2;
  Play().Play(1);
  Change();
  ASSERT_EQ(hatTrickState.hatTrickItems, 2);
  GiveALevelUp();
  ASSERT_EQ(hatTrickState.hatTrickItems, 0);
  for (int i = 0; i < 2; i++) {
    Change();
    EXPECT_EQ(hatTrickState.hatTrickItems, 0);
    ComeTo(22 + i);  // saves
    EXPECT_EQ(MainManager::userProgress().Map()->hatTrickItems, 0);
  }
}

// The other one has not seen the end of the season, and hears of it only when it is on the map already.
TEST_F(Devices, ALeagueThatWasWonOrLostOnOneIsKeptByTheOther) {
  Start(20, false);
  Tap(Accept);
  ComeTo(40);
  Change();
  game->Skip(OnlineGame::Day);
  Tap(Claim, 70);
  Play().Play(1);
  ASSERT_EQ(socialState.currentLeague, TOURNAMENT_BRONZE);
  game->SetNetwork(false);
  game->ChangeDevice();
  game->ToMap();
  ASSERT_EQ(socialState.currentLeague, TOURNAMENT_WOOD);
  game->SetNetwork(true);
  Tap("Connection/Reconnect");
  Play().Play(5);
  EXPECT_EQ(socialState.currentLeague, TOURNAMENT_BRONZE);
  ComeTo(41);  // saves
  Change();
  EXPECT_EQ(socialState.currentLeague, TOURNAMENT_BRONZE);

  socialState.currentLeague = TOURNAMENT_WOOD;
  Play().Play(1);
  Change();
  EXPECT_EQ(socialState.currentLeague, TOURNAMENT_WOOD);
}

// One device has not seen how two seasons ended that were played on the other.
TEST_F(Devices, AnOldSeasonMovesNobodyAgain) {
  Start(20, false);
  Tap(Accept);
  ComeTo(40);
  Change();
  game->Skip(OnlineGame::Day);
  Tap(Claim, 70);
  Play().Play(1);
  ASSERT_EQ(socialState.currentLeague, TOURNAMENT_BRONZE);
  Tap(Accept);
  Play().Play(40);
  game->Skip(OnlineGame::Day);
  ASSERT_TRUE(Play().Until([] { return UITournamentButton::Instance->GetRewardReadyActive(); }, 40));
  for (auto& league : MainManager::configurations().StarTournament()->leagues)
    league.rankToPreviousLeague = 50;
  Tap("Tournament/Plate");
  Tap("UITournament/Continue");
  Tap(Claim);
  ASSERT_EQ(socialState.currentLeague, TOURNAMENT_WOOD);
  Tap(Accept);
  Change();
  EXPECT_TRUE(Comes("Tournament/Plate")) << "the third one runs on";
  EXPECT_FALSE(Comes(Claim, 70));
  EXPECT_EQ(socialState.currentLeague, TOURNAMENT_WOOD);
}

}  // namespace
