// Whole games, played by the level player.
#include <map>
#include <set>

#include "board/BoardTest.h"
#include "board/autoplay/SampleLevels.h"
#include "data/state/HatTrickState.h"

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
  ASSERT_GE(levels.size(), 96u);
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
    hatTrickState.hatTrickItems = 0;  // the wins before would put blasters on the board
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

// The lesson that tells of a cell's kind and of what lies over it; none for a plain brick.
static std::set<int> LessonsOf(const CellMap& cell, int level) {
  const auto has = [&](std::string_view letters) { return cell.alphas.find(letters) != std::string::npos; };
  if (has("g")) return {cell.digits % 10 == 9 ? 40 : 39};
  if (has("d")) return {cell.digits == 7 ? 38 : cell.digits == 8 ? 41 : 32};
  if (has("m")) return {33};
  if (has("s")) return {29};
  constexpr std::pair<std::string_view, int> byLetters[] = {{"j", 16}, {"jj", 37}, {"b", 19}, {"bb", 28},
                                                            {"c", 23}, {"l", 24},  {"k", 30}, {"i", 31},
                                                            {"p", 34}, {"t", 42},  {"f", 45}};
  const std::map<int, int> byDigit = {{5, level % 2 ? 35 : 36}, {6, 27}, {7, 26}, {8, 14}, {9, 21}};
  std::set<int> lessons;
  for (auto [letters, lesson] : byLetters)
    if (has(letters)) lessons.insert(lesson);
  for (int digits = cell.digits; digits > 0; digits /= 10)
    if (byDigit.contains(digits % 10)) lessons.insert(byDigit.at(digits % 10));
  if (cell.digits > 10 && !has("b") && !has("p")) lessons.insert(17);
  return lessons;
}

TEST_F(PlayTest, EveryKindOfBrickIsIntroducedWhereItFirstComes) {
  std::set<int> known;
  for (auto& level : ShippedLevels()) {
    std::set<int> needed;
    for (auto& part : level->data)
      for (int x = 0; x < part->width; x++)
        for (int y = 0; y < part->height; y++) needed.merge(LessonsOf(part->cellMap(x, y), level->num));
    for (int lesson : needed)
      if (known.insert(lesson).second) EXPECT_EQ(level->tutorial, lesson) << "level " << level->num;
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
