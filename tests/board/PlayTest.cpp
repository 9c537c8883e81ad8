// Whole games, played by the level player.
#include "board/BoardTest.h"
#include "board/RandomLevel.h"

namespace {

class PlayTest : public BoardTest {};

TEST_F(PlayTest, MadeUpLevelsAlwaysSettle) {
  int count = std::getenv("GAMES") ? std::atoi(std::getenv("GAMES")) : 100;
  int from = std::getenv("FROM") ? std::atoi(std::getenv("FROM")) : 1;
  std::map<BareScreen::End, int> ends;
  for (int seed = from; seed < from + count; seed++) {
    auto level = RandomLevel(seed);
    if (level->data.empty()) continue;
    LevelPlayer player{.seed = std::uint64_t(seed), .wild = true};
    PlayedLevel result = player.Play(level);
    ends[result.end]++;
    EXPECT_EQ(result.stuck, "") << "seed " << seed;
  }
  for (auto [end, n] : ends) printf("%s %d\n", std::string(EnumName(end)).c_str(), n);
}

}  // namespace
