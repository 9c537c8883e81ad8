// Whole games, played by the level player.
#include "board/BoardTest.h"
#include "board/SampleLevels.h"

namespace {

class PlayTest : public BoardTest {};

// Every kind of brick in every shape of board, with throws into cascades, boosters, undos and continues at random.
TEST_F(PlayTest, MadeUpLevelsAlwaysSettle) {
  for (std::uint64_t seed = 1; seed <= 150; seed++) {
    LevelPlayer player{.seed = seed, .wild = true};
    EXPECT_EQ(player.Play(RandomLevel(seed)).stuck, "") << "seed " << seed;
  }
}

TEST_F(PlayTest, ShippedLevelsAlwaysSettle) {
  auto levels = ShippedLevels();
  ASSERT_GE(levels.size(), 30u);
  for (auto& level : levels)
    for (std::uint64_t seed = 1; seed <= 4; seed++) {
      LevelPlayer player{.seed = seed, .wild = seed % 2 == 0};
      EXPECT_EQ(player.Play(level).stuck, "") << "level " << level->num << ", seed " << seed;
    }
}

// Nothing goes off before the first throw, every level can be won, and bonus levels bring coins.
TEST_F(PlayTest, ShippedLevelsAreFairFromTheStart) {
  for (auto& level : ShippedLevels()) {
    const std::string name = level->isLevelBonus ? "a bonus level" : "level " + std::to_string(level->num);
    {
      BareBoard bare(level);
      EXPECT_TRUE(bare.Settle()) << name;
      EXPECT_EQ(bare.board->score + bare.screen->coins, 0) << name;
      EXPECT_TRUE(bare.moves.empty()) << name;
    }
    bool good = false;
    for (std::uint64_t seed = 1; seed <= 20 && !good; seed++) {
      auto result = LevelPlayer{.seed = seed}.Play(level);
      good = level->isLevelBonus ? result.coins > 0 : result.Won();
    }
    EXPECT_TRUE(good) << name;
  }
}

TEST_F(PlayTest, OneSeedOneGame) {
  auto play = [](std::uint64_t seed) {
    auto result = LevelPlayer{.seed = seed}.Play(RandomLevel(3));
    return std::tuple(result.end, result.moves, result.score, result.seconds);
  };
  EXPECT_EQ(play(5), play(5));
  EXPECT_NE(play(5), play(6));
}

}  // namespace
