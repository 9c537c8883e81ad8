// Which bricks blast together, what they score, and which blaster they make.
#include "board/BoardTest.h"

namespace {

class MatchTest : public BoardTest {
 protected:
  std::string nexts() {
    std::string boosters;
    for (auto& next : Line().nextList) boosters += ".?RCSrcsW"[int(next.isBlaster)];
    return boosters;
  }
};

struct Case {
  const char* what;
  Rows rows;
  const char* next;
  std::initializer_list<int> taps;
  Rows after;
  int score;
  std::vector<BareBoard::Move> moves;
};

TEST_F(MatchTest, ThrowsAndWhatBecomesOfThem) {
  const Case cases[] = {
      {"three of a colour blast", {"1 2 3", "1 3 2"}, "1231231", {0}, {". 2 3", ". 3 2"}, 30, {{true, 1}}},
      {"two do not", {"1 2 3", "2 3 2"}, "1231231", {0}, {"1 . .", "1 2 3", "2 3 2"}, 0, {{false, 0}}},
      {"two groups in one pass", {"1 2 2", "1 3 3"}, "1231231", {0}, {". 2 2", ". 3 3"}, 30, {{true, 1}}},
      {"a cascade counts the bricks before",
       {"2 . .", "1 . .", "1 2 2", "3 4 3"},
       "1231231",
       {1},
       {". . .", "3 4 3"},
       30 + 60,
       {{true, 1}, {true, 1}}},
      {"a shield joins only sideways",
       {"f1 . .", "1 2 3"},
       "1231231",
       {0},
       {"1 . .", "f1 . .", "1 2 3"},
       0,
       {{false, 0}}},
      {"or only up and down", {"fv1 2 .", "1 2 3"}, "1231231", {0}, {". 2 .", ". 2 3"}, 30, {{true, 1}}},
      {"ice, wood and chain don't join",
       {"j1 c1 i1", "2 3 2"},
       "1231231",
       {0},
       {"1 . .", "j1 c1 iii1", "2 3 2"},
       0,
       {{false, 0}}},
      {"white goes with any neighbour, armor does not, plain is spared",
       {"1 8 .", "1 7 2"},
       "1231231",
       {0},
       {". . .", ". 7 2"},
       30 + 10,
       {{true, 1}}},
      {"a white brick with a mark goes beside its colour only",
       {"1 k1 .", "1 k2 2"},
       "1231231",
       {0},
       {". . .", ". k2 2"},
       40,
       {{true, 1}}},
      {"a clone takes the colour, and may go on with it",
       {"1 9 .", "1 2 2"},
       "1231231",
       {0},
       {". 1 .", ". 2 2"},
       30,
       {{true, 1}}},
  };
  for (auto& c : cases) {
    SCOPED_TRACE(c.what);
    Play(c.rows, c.next);
    Tap(c.taps);
    EXPECT_EQ(Shows(c.after.size()), c.after);
    EXPECT_EQ(Board().score, c.score);
    EXPECT_EQ(bare->moves, c.moves);
  }
}

TEST_F(MatchTest, BlasterOfEachShape) {
  const struct {
    const char* shape;
    Rows rows;
    const char* next;
  } cases[] = {
      {"line", {"1 1 1 1", "2 3 2 3"}, "R.."},     {"upright line", {"1 2", "1 3", "1 2", "1 3"}, "R.."},
      {"L", {"1 2 .", "1 3 2", "1 1 3"}, "R.."},   {"T", {"1 1 1", "2 1 3"}, "S.."},
      {"square", {"1 1 2", "1 1 3"}, "S.."},       {"skew", {". 1 1", "1 1 2"}, "S.."},
      {"five", {"1 1 1 1 1", "2 3 2 3 2"}, "C.."}, {"with a big brick", {"1 1 1 2", "g211 . 3 2"}, "C.."},
      {"three", {"1 1 1", "2 3 2"}, "..."},
  };
  for (auto& c : cases) {
    SCOPED_TRACE(c.shape);
    Play(c.rows, "2323232");
    EXPECT_EQ(nexts(), c.next);
  }
}

TEST_F(MatchTest, TheFirstShapeEverIsExplained) {
  PlayerPrefsManager::state.firstTimeCombinationT = false;
  Play({"1 . 1", "2 1 3"}, "1231231");
  Board().TapColumn(1);
  while (Board().gameState == GameState::TOUCH) bare->Run(0.1f);
  EXPECT_EQ(Board().tutorial, 9);
  EXPECT_TRUE(bare->Settle());
  EXPECT_TRUE(PlayerPrefsManager::state.firstTimeCombinationT);
}

TEST_F(MatchTest, Boosters) {
  using B = BoosterType;
  const struct {
    const char* what;
    std::vector<std::tuple<int, int, int, B>> bricks;  // column, row from below, colour, booster
    std::size_t matches;
  } cases[] = {
      {"two blasters of one colour", {{0, 1, 1, B::STAR_BLASTER}, {1, 1, 1, B::STAR_BLASTER}}, 1},
      {"a blaster beside its colour", {{0, 1, 1, B::STAR_BLASTER}, {1, 1, 1, B::NONE}}, 0},
      {"blasters of two colours match each for itself",
       {{0, 1, 1, B::STAR_BLASTER}, {1, 1, 2, B::STAR_BLASTER}},
       2},
      {"a wild brick beside a plain one", {{0, 1, 1, B::WILD_BRICK}, {1, 1, 1, B::NONE}}, 0},
      {"a blaster beside a wild brick", {{0, 1, 1, B::WILD_BRICK}, {1, 1, 2, B::ROW_BLASTER}}, 1},
      {"a wild brick between two pairs joins both",
       {{0, 1, 1, B::NONE},
        {0, 2, 1, B::NONE},
        {1, 1, 2, B::WILD_BRICK},
        {2, 1, 3, B::NONE},
        {2, 2, 3, B::NONE}},
       2},
      {"three wild bricks are one match",
       {{0, 1, 1, B::WILD_BRICK}, {1, 1, 1, B::WILD_BRICK}, {2, 1, 1, B::WILD_BRICK}},
       1},
      {"a rainbow blaster by itself", {{1, 1, 1, B::RAINBOW_STAR_BLASTER}}, 1},
  };
  for (auto& c : cases) {
    SCOPED_TRACE(c.what);
    Play({"7 7 7"}, "4545454");
    for (auto [x, up, color, booster] : c.bricks) Put(x, up, color, booster);
    EXPECT_EQ(Board().FindMatches().size(), c.matches);
    EXPECT_EQ(Board().FindMatches().size(), c.matches) << "searching must change nothing";
  }
}

}  // namespace
