// Whole games, played by the level player.
#include "board/BoardTest.h"
#include "board/SampleLevels.h"

namespace {

class PlayTest : public BoardTest {};

// Every kind of brick in every shape of board, with throws into cascades, boosters, undos and continues at
// random.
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

TEST_F(PlayTest, OneSeedOneGame) {
  auto play = [](std::uint64_t seed) {
    auto result = LevelPlayer{.seed = seed}.Play(RandomLevel(3));
    return std::tuple(result.end, result.moves, result.score, result.seconds);
  };
  EXPECT_EQ(play(5), play(5));
  EXPECT_NE(play(5), play(6));
}

}  // namespace
