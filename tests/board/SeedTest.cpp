// How kind the next attempt will be, and where bricks from above drop in.
#include "board/BoardTest.h"
#include "board/boosters/WildBrickConfig.h"
#include "data/PlokConfigurations.h"
#include "data/records/FeatureFlags.h"
#include "data/records/WildBrick.h"
#include "data/state/HatTrickState.h"
#include "data/state/ProgressState.h"
#include "shell/MainManager.h"

namespace {

using End = BareScreen::End;

class SeedTest : public BoardTest {
 protected:
  void PlayNewest(int num, const Rows& rows, int pot) {
    progressState.worldLevelId = num - 1;
    progressState.worldLevelNum = num;
    auto level = MakeLevel({Part(rows, "1451451451")}, pot);
    level->num = num;
    bare.reset();
    bare = std::make_unique<BareBoard>(level);
    EXPECT_TRUE(bare->Settle());
  }
};

TEST_F(SeedTest, AfterAWin) {
  auto& prefs = PlayerPrefsManager::state;
  const struct {
    const char* what;
    int easy, continues, lost, lostBefore, hatTrick, seed, easyLeft;
  } cases[] = {
      {"the next level's own, without a record", 0, 0, 0, 0, 0, 3, 0},
      {"easy levels are due", 3, 1, 0, 0, 0, 1, 2},
      {"moves were bought", 0, 1, 0, 0, 0, 1, 0},
      {"five lives lost", 0, 0, 5, 0, 0, 1, 0},
      {"some lost on two levels", 0, 0, 3, 2, 0, 3, 0},
      {"the second hat-trick item", 0, 1, 0, 0, 1, 4, 0},
      {"the third", 0, 1, 0, 0, 2, 5, 0},
  };
  MainManager::configurations().FeatureFlags()->hatTrick = true;
  for (auto& c : cases) {
    SCOPED_TRACE(c.what);
    PlayNewest(20, {"1 1"}, 5);
    prefs.dynamicEasyOn = c.easy;
    prefs.dynamicContinuesOnLevel = c.continues;
    prefs.dynamicLivesLost = c.lost;
    prefs.dynamicLivesLostOnLevel1Before = c.lostBefore;
    hatTrickState.hatTrickItems = c.hatTrick;
    Tap({0});
    EXPECT_EQ(bare->screen->end, End::WON);
    EXPECT_EQ(int(prefs.dynamicSeed), c.seed);
    EXPECT_EQ(prefs.dynamicEasyOn, c.easyLeft);
    EXPECT_EQ(prefs.dynamicLivesLost, 0);
    EXPECT_EQ(prefs.dynamicLivesLostOnLevel1Before, c.lost);
  }
}

TEST_F(SeedTest, AfterALoss) {
  auto& prefs = PlayerPrefsManager::state;
  const Rows many = {"1 2 3 4 5 1 2", "2 3 4 5 1 2 3"}, few = {"1 2"};
  const struct {
    const char* what;
    int level;
    const Rows& rows;
    int seed, lost, after;
  } cases[] = {
      {"mean, and many lives lost", 12, few, 5, 4, 4}, {"in the middle, many lost", 12, few, 3, 4, 2},
      {"a milestone stays hard", 15, few, 3, 4, 3},    {"far from the end", 15, many, 3, 4, 2},
      {"few lost and nearly done", 12, few, 5, 0, 5},  {"kind already", 12, many, 1, 0, 0},
  };
  for (auto& c : cases) {
    SCOPED_TRACE(c.what);
    PlayNewest(c.level, c.rows, 1);
    prefs.dynamicSeed = DynamicSeed(c.seed);
    prefs.dynamicDaysOnLevel = 0;
    prefs.dynamicLivesLost = c.lost;
    Tap({0});
    EXPECT_EQ(bare->screen->end, End::OUT_OF_MOVES);
    EXPECT_EQ(int(prefs.dynamicSeed), c.after);
  }
}

TEST_F(SeedTest, ColumnsForWhatDropsIn) {
  // A brick of colour 1 makes a match in column 0 and buries two bricks in column 4.
  auto chosen = [this](DynamicSeed seed, bool bubble) {
    std::set<int> columns;
    for (int i = 0; i < 60; i++) {
      Board().currentSeed = seed;
      columns.insert(
          Board().SetDynamicColumnList(std::make_shared<GameRiseAndDrop>(1, bubble, false, !bubble)));
      for (auto& queue : Board().riseAndDropList) queue.clear();
    }
    return columns;
  };
  Play({". 7 7 7 .", ". 7 7 7 .", "1 7 7 7 2", "1 7 7 7 2"}, "4545454545");
  Line().SetValidColors("123");
  EXPECT_EQ(chosen(DynamicSeed::ABC, true), (std::set{0, 1, 2, 3})) << "never the worst";
  EXPECT_EQ(chosen(DynamicSeed::DCBA, true), (std::set{1, 2, 3})) << "nor the best";
  EXPECT_EQ(chosen(DynamicSeed::ABC, false).size(), 5u) << "a balloon goes anywhere";
  // Balloons go where the fewest wait.
  for (int x : {0, 1, 2, 4})
    Board().riseAndDropList[std::size_t(x)].push_back(
        std::make_shared<GameRiseAndDrop>(1, false, false, true));
  EXPECT_EQ(Board().SetDynamicColumnList(std::make_shared<GameRiseAndDrop>(2, false, false, true)), 3);
  for (auto& queue : Board().riseAndDropList) queue.clear();
}

TEST_F(SeedTest, WildBrickPrices) {
  auto& record = *MainManager::configurations().WildBrick();
  record.DefaultCost = 60;
  record.WildBrickLevelCosts = {{30, 1, 50}, {45, 51, 200}, {10, 40, 210}};
  WildBrickConfig config;
  for (auto [level, cost] : {std::pair{1, 30}, {50, 30}, {51, 45}, {200, 45}, {201, 10}, {211, 60}})
    EXPECT_EQ(config.GetCost(level), cost) << level;
}

}  // namespace
