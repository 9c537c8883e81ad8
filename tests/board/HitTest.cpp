// What a hit strips off each kind of brick, whom blasters reach, and the bricks with a will of their own.
#include "board/BoardTest.h"

namespace {

using B = BoosterType;

class HitTest : public BoardTest {
 protected:
  // What is left of a brick after each further hit from outside, until it is gone.
  std::vector<std::string> Peel(const std::string& cell) {
    Play({cell + " 7", "7 7"}, "1212121");
    std::vector<std::string> left;
    for (int hits = 0; hits < 12 && At(0, 1); hits++) {
      At(0, 1)->AddHit(0, 0, Board().yF - 2);
      bare->Run(0.5f);
      left.push_back(Words(Shows(2)[0])[0]);
    }
    return left;
  }
};

TEST_F(HitTest, EachHitStripsOneLayer) {
  const std::pair<const char*, std::vector<std::string>> cases[] = {
      {"1", {"."}},
      {"123", {"23", "3", "."}},
      {"j1", {"1", "."}},
      {"jj1", {"1", "."}},
      {"i1", {"ii1", "i1", "1", "."}},
      {"li1", {"lii1", "li1", "1", "."}},
      {"l1", {"."}},
      {"cj1", {"j1", "1", "."}},
      {"lc2", {"l2", "."}},
      {"c", {"."}},
      {"8", {"."}},
      {"7", {"."}},
      {"k3", {"."}},
      {"s", {"."}},
      {"m5", {"."}},
      {"t2", {"."}},
      {"f2", {"."}},
      {"16", {"6", "6"}},  // a floor brick away from the floor stays
  };
  for (auto& [cell, expected] : cases) {
    SCOPED_TRACE(cell);
    auto left = Peel(cell);
    left.resize(std::min(left.size(), expected.size()));
    EXPECT_EQ(left, expected);
  }
  // A layer of colour 0 could never be cleared.
  EXPECT_EQ(Put(0, 2, 102)->digits, 12);
  EXPECT_EQ(Put(1, 2, 10)->color, 1);
}

TEST_F(HitTest, FloorBrickLeavesOnTheBottom) {
  Play({"6 2", "1 3"}, "1111111");
  Put(1, 2, 1);
  Put(1, 3, 1);
  EXPECT_EQ(Shows(1), (Rows{"1 3"}));
  At(0, 0)->AddHit(0, 0, Board().yF - 1);
  EXPECT_TRUE(bare->Settle());
  EXPECT_EQ(Shows(2)[1], ". 3");
  // Thrown onto the floor it goes at once as well.
  Play({". 2", ". 3"}, "6111111");
  Tap({0});
  EXPECT_EQ(Shows(2), (Rows{". 2", ". 3"}));
  EXPECT_EQ(bare->moves, (std::vector<BareBoard::Move>{{false, 0}}));
}

TEST_F(HitTest, BubblesAndBalloonsDropBackIn) {
  // The bubble's bricks come back; the last one brings the wood along.
  Play({"jb23 1 .", "4 1 5"}, "1414141");
  Tap({2});
  EXPECT_EQ(Board().CountLevelBricks(), 4);
  int wood = 0;
  for (auto& brick : Board().Bricks()) wood += brick->isWood;
  EXPECT_EQ(wood, 1);
  // A double bubble gives bubbles.
  Play({"bb23 1 .", "4 1 5"}, "1414141");
  Tap({2});
  int bubbles = 0;
  for (auto& brick : Board().Bricks()) bubbles += brick->isBubble;
  EXPECT_EQ(bubbles, 2);

  const std::pair<const char*, bool> balloons[] = {{"d1", true}, {"d2", false}, {"d7", false}, {"d8", true}};
  for (auto [balloon, pops] : balloons) {
    SCOPED_TRACE(balloon);
    Play({std::string(balloon) + " 1 .", "4 1 5"}, "1414141");
    Tap({2});
    EXPECT_EQ(Board().CountLevelBricks(), pops ? 2 : 3);
  }
}

TEST_F(HitTest, JarFeedsTheLine) {
  Play({"p45 1 .", "4 1 5"}, "1414142", 10);
  Tap({2});
  EXPECT_EQ(Line().pot, 10 - 1 + 2);
  // 4 leaves the jar first, 5 is pushed in front of it; what stood third goes back into the text.
  EXPECT_EQ(Line().nextList[0].digits, 5);
  EXPECT_EQ(Line().nextList[1].digits, 4);
  EXPECT_EQ(Line().nextList[2].digits, 4);
  EXPECT_EQ(Line().potlineString, "14142");
  EXPECT_EQ(Line().potlineForcedCount, 5);
  EXPECT_EQ(Shows(2), (Rows{". . .", "4 . 5"}));
}

TEST_F(HitTest, SimonCloneAndMachine) {
  Play({"s 7", "7 7"}, "1212121");
  auto simon = At(0, 1);
  for (int colour : {1, 3, 5}) simon->SetSimon(colour);
  EXPECT_EQ(simon->digits, 24);
  for (int colour : {2, 4}) simon->SetSimon(colour);
  EXPECT_EQ(simon->isBlaster, B::STAR_BLASTER);
  Pass();
  EXPECT_EQ(Shows(2), (Rows{". .", ". ."})) << "it blasts everything around it, armor too";

  Play({"93 39", "7 7"}, "1212121");
  At(0, 1)->SetCloneColor(4);
  EXPECT_EQ(Shows(2)[0], "43 39");

  Play({"m2 1 .", "4 1 5"}, "1414141");
  Tap({2});
  EXPECT_EQ(Shows(2)[0].substr(0, 2), "m1");
  EXPECT_EQ(Board().CountLevelBricks(), 4) << "a new brick has dropped in";
}

TEST_F(HitTest, BigBricks) {
  // A white one breaks beside any match, a coloured one beside its own colour only.
  Play({"g22 . 1 .", ". . 1 .", "4 5 4 5"}, "1414141");
  Tap({3});
  EXPECT_EQ(Shows(3), (Rows{"8 8 . .", "8 8 . .", "4 5 4 5"}));
  Play({"g212 . 1 .", "4 5 1 5"}, "1414141");
  Tap({3});
  EXPECT_EQ(Shows(2), (Rows{"g212 \" . .", "4 5 . 5"}));
  // In a group of four it goes whole, and what stood on it falls.
  Play({"3 4 . . .", "g211 . . 1 1", "4 5 4 5 4"}, "1414141");
  Tap({2});
  EXPECT_EQ(Shows(3), (Rows{". . . . .", "3 4 . . .", "4 5 4 5 4"}));
  EXPECT_EQ(Board().score, 50) << "it counts double";
  // Its piece clones take a colour.
  Play({"g219 . 1 .", "4 5 1 5"}, "1414141");
  Tap({3});
  EXPECT_EQ(Shows(2)[0], "g211 \" . .");
}

TEST_F(HitTest, BlastersReach) {
  const std::pair<B, Rows> cases[] = {
      {B::RAINBOW_ROW_BLASTER, {". . . . .", "7 7 7 7 7", "7 7 7 7 7"}},
      {B::RAINBOW_COL_BLASTER, {"7 7 . 7 7", "7 7 . 7 7", "7 7 . 7 7"}},
      {B::RAINBOW_STAR_BLASTER, {"7 . . . 7", "7 . . . 7", "7 . . . 7"}},
  };
  for (auto& [type, after] : cases) {
    SCOPED_TRACE(EnumName(type));
    Play({"7 7 7 7 7", "7 7 1 7 7", "7 7 7 7 7"}, "1212121");
    At(2, 1)->SetLocateBlaster(type, 1);
    Pass();
    EXPECT_EQ(Shows(3), after);
  }
}

TEST_F(HitTest, BlastersSetOffBlasters) {
  Play({"7 7 7 7", "7 7 7 7"}, "1212121");
  Put(0, 2, 1, B::RAINBOW_ROW_BLASTER);
  Put(1, 2, 2);
  Put(2, 2, 2);
  Put(3, 2, 2, B::COL_BLASTER);
  Pass();
  EXPECT_EQ(Shows(3), (Rows{". . . .", "7 7 7 .", "7 7 7 ."}));
  // Under a chain it needs two hits, and one sweep gives one.
  Play({"7 7 7 7", "7 7 7 7"}, "1212121");
  Put(0, 2, 1, B::RAINBOW_ROW_BLASTER);
  Put(1, 2, 2);
  Put(2, 2, 2);
  Put(3, 2, 2, B::COL_BLASTER, "c");
  Pass();
  EXPECT_EQ(Shows(3), (Rows{". . . 2C", "7 7 7 7", "7 7 7 7"}));
  // A white balloon survives blasts.
  Play({"7 7 7 7", "7 7 7 7"}, "1212121");
  Put(0, 2, 1, B::RAINBOW_ROW_BLASTER);
  Put(1, 2, 8, B::NONE, "d");
  Put(2, 2, 3, B::NONE, "d");
  Pass();
  EXPECT_EQ(Board().CountLevelBricks(), 9);
}

}  // namespace
