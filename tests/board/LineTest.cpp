// The feed line: moves, colours to come, boosters that ride on next bricks; and how helpful it is.
#include "board/BoardTest.h"
#include "data/state/LevelState.h"
#include "level/panels/GameScore.h"

namespace {

using B = BoosterType;

class LineTest : public BoardTest {
 protected:
  std::string Nexts() {
    std::string text;
    for (auto& next : Line().nextList) {
      text += next.alphas.empty() ? std::to_string(next.digits) : next.alphas;
      if (next.isBlaster != B::NONE) text += "RCSrcsW"[int(next.isBlaster) - 2];
    }
    return text;
  }
};

TEST_F(LineTest, ExtraLevelsGiveTwoMovesLess) {
  const struct {
    int level, pot;
    bool extra;
    int moves;
  } cases[] = {{12, 45, true, 43}, {15, 45, true, 45}, {12, 45, false, 45}, {12, 41, true, 41}};
  for (auto& c : cases) {
    auto level = MakeLevel({Part({"1 2"}, "1212")}, c.pot);
    level->num = c.level;
    levelState.isLevelExtra = c.extra;
    bare.reset();
    bare = std::make_unique<BareBoard>(level);
    bare->Run(0.1f);
    EXPECT_EQ(Line().pot, c.moves) << c.level;
  }
}

TEST_F(LineTest, EntriesOfTheLevelComeFirst) {
  Play({"1 2 3", "1 2 3"}, "1z39123");
  EXPECT_EQ(Nexts(), "1z3");
  EXPECT_EQ(Line().potlineForcedCount, 4);
  Tap({1, 2});
  EXPECT_EQ(Nexts(), "391");
  EXPECT_EQ(Board().BrickAt(2, 7)->alphas, "z");
}

TEST_F(LineTest, BoostersWaitForAPlainBrick) {
  Play({"1 2 3", "1 2 3"}, "12z3123123");
  for (B type : {B::ROW_BLASTER, B::COL_BLASTER, B::STAR_BLASTER}) Line().SetBlasterToNext(type, false, -1);
  EXPECT_EQ(Nexts(), "1R2Cz");
  EXPECT_EQ(Line().potlineToBlast, std::vector{B::STAR_BLASTER});
  Tap({1});
  EXPECT_EQ(Nexts(), "2Cz3S");
  EXPECT_TRUE(Line().potlineToBlast.empty());
  // A comet holds throws back until it is there.
  Board().PlayBoosterComet(B::RAINBOW_STAR_BLASTER, {0, -5});
  Board().TapColumn(0);
  EXPECT_EQ(Line().pot, 29);
  EXPECT_TRUE(bare->Settle());
  Tap({0});
  EXPECT_EQ(Line().pot, 28);
}

TEST_F(LineTest, ColoursThatAreGoneComeNoMore) {
  Play({"1 . 3", "1 2 3"}, "2252");
  Board().BrickAt(1, 9)->AddHit(0, 1, 9);
  Tap({0});
  // 5 was only in the feed. The board needs 1, 2 (just thrown) and 3.
  EXPECT_EQ(Line().validColorsString, "123");
  for (auto& next : Line().nextList) EXPECT_NE(next.digits, 5);
}

TEST_F(LineTest, ColoursKept) {
  const struct {
    const char* what;
    Rows rows;
    int colors;
    std::string valid;
  } cases[] = {
      {"those on the board", {"1 3 1"}, 1, "13"},
      {"full wood hides its colour", {"1 jj2 1"}, 1, "1"},
      {"layers, contents, marks", {"14 b25 k3"}, 1, "12345"},
      {"few obstacles keep few colours", {"4 4 7"}, 3, "4"},
      {"ten keep two, the next brick's first", {"4 7 7 7 7 7", "7 7 7 7 7 4"}, 3, "24"},
  };
  for (auto& c : cases) {
    SCOPED_TRACE(c.what);
    bare.reset();
    bare = std::make_unique<BareBoard>(MakeLevel({Part(c.rows, "222", c.colors)}));
    EXPECT_TRUE(bare->Settle());
    EXPECT_EQ(Line().validColorsString, c.valid);
  }
}

// Column 0 offers a pair of 1, column 1 a single 2, column 2 nothing.
TEST_F(LineTest, SeedOrdersTheFeed) {
  const std::pair<DynamicSeed, std::string> orders[] = {
      {DynamicSeed::ABC, "1234"},  {DynamicSeed::ABCD, "1234"}, {DynamicSeed::ACBD, "1324"},
      {DynamicSeed::ADBC, "1423"}, {DynamicSeed::BDAC, "2413"}, {DynamicSeed::DCBA, "4321"},
  };
  for (auto& [seed, order] : orders) {
    SCOPED_TRACE(EnumName(seed));
    Play({"1 . . . .", "1 2 . . .", "7 2 . 3 .", "7 7 7 7 7"}, "zzz");
    Line().SetValidColors("1234");
    for (int i = 0; i < 20; i++) Board().SetColorLastTimeThrownCount(5);  // none was drawn of late
    Line().potlineForcedCount = 0;
    Board().currentSeed = seed;
    Board().ResetDynamicPotline();
    // Colours 1 and 2 make a match, 1 in more columns; 3 touches; 4 is nowhere.
    std::string text = Line().potlineString;
    std::reverse(text.begin(), text.end());  // each long-missing colour was put in front of the one before
    EXPECT_EQ(text, order);
  }
}

TEST_F(LineTest, ScoreAndStars) {
  const struct {
    int level, bricks, star1, star2, star3, bar;
  } cases[] = {{3, 40, 240, 300, 360, 390}, {20, 50, 420, 580, 680, 740}, {15, 100, 750, 870, 1000, 1100}};
  for (auto& c : cases) {
    auto level = MakeLevel({Part({"1 2"}, "1212")});
    level->num = c.level;
    level->bricksForMinimumScore = c.bricks;
    bare.reset();
    bare = std::make_unique<BareBoard>(level);
    bare->Run(0.1f);
    EXPECT_EQ(Board().starBounds, (StarBounds{{c.star1, c.star2, c.star3}, c.bar}));
    GameScore& panel = *bare->root->Add<GameScore>();
    panel.Init();
    Board().AddScore(100);
    std::vector<int> shown;
    while (panel.score < 100) {
      bare->Run(1.0f / 60);
      shown.push_back(panel.score);
    }
    EXPECT_EQ(shown, (std::vector{21, 37, 50, 61, 69, 76, 81, 85, 89, 92, 94, 96, 97, 98, 99, 100}));
  }
}

TEST_F(LineTest, AWonLevelGrantsOnlyNewStars) {
  const struct {
    int stars, score, gained, now;
  } cases[] = {{0, 0, 0, 0}, {0, 100, 1, 1}, {2, 200, 0, 2}, {2, 300, 1, 3}, {0, 300, 3, 3}};
  for (auto& c : cases) {
    GameScoreComputation result;
    result.Compute({{150, 250, 350}}, {0, c.stars}, c.score, 3);
    EXPECT_EQ(result.FinalScore, c.score + 60) << "three moves are worth 1 + 2 + 3 bricks";
    EXPECT_EQ(result.Stars, c.gained);
    EXPECT_EQ(result.status.stars, c.now);
  }
}

}  // namespace
