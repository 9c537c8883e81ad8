// When the game points at a booster.
#include "data/records/HintSystemJson.h"
#include "data/state/ProgressState.h"
#include "level/GameScreen.h"
#include "messages/Level.h"
#include "shell/MainManager.h"

namespace {

class HintTest : public GameScreen {
 protected:
  HintTest() {
    auto& settings = *MainManager::configurations().HintSystem();
    settings.BoosterMinimumMatches = 3;
    settings.BoosterIdleTime = 10;
    MainManager::row() = MainManager::col() = MainManager::star() = -1;
    hub.Subscribe<ShowBoosterButtonHintMessage>(
        always, [this](const ShowBoosterButtonHintMessage& m) { hints.push_back(m.boosterType); });
  }
  void Begin() {
    Open({"4 . . 5", "4 5 4 5"}, "123123");
    Run(1);
  }
  void Move(bool match) { hub.SendMessage(MatchMadeMessage(*board, match, match)); }
  Tracked always;
  std::vector<BoosterType> hints;
};

TEST_F(HintTest, AfterSomeMovesInARowWithoutAMatch) {
  MainManager::star() = 1;
  MainManager::undo() = 12;
  MainManager::row() = MainManager::col() = 0;
  Begin();
  Run(2);
  Move(false), Move(false), Move(true), Move(false), Move(false);
  EXPECT_TRUE(hints.empty());
  Move(false);
  EXPECT_EQ(hints, std::vector{BoosterType::STAR_BLASTER});
  Run(0.3f);
  Look("hint");
  EXPECT_GT(Find("BottomPanel", "Star")->Find("Face")->scale.x, 1.1f) << "its button jumps";
}

TEST_F(HintTest, AgainAndAgainWhileNothingIsPlayed) {
  MainManager::col() = 1;
  Begin();
  Move(true);
  Run(21);
  EXPECT_EQ(hints.size(), 2u);
  hub.SendMessage(LevelQuitMessage(*board));
  Run(21);
  EXPECT_EQ(hints.size(), 2u) << "the level is over";
}

TEST_F(HintTest, WithoutAnyInStockTheWildBrickComesFirst) {
  MainManager::row() = 0;
  Begin();
  for (int i = 0; i < 3; i++) Move(false);
  EXPECT_EQ(hints, std::vector{BoosterType::WILD_BRICK});
}

TEST_F(HintTest, NoneWhileAllAreLocked) {
  progressState.worldLevelNum = 5;
  MainManager::wildBricks() = -1;
  Begin();
  for (int i = 0; i < 6; i++) Move(false);
  Run(30);
  EXPECT_TRUE(hints.empty());
}

}  // namespace
