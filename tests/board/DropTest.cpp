// Taps, gravity, odd shapes of boards, towers, undo.
#include "board/BoardTest.h"
#include "board/autoplay/SampleLevels.h"

namespace {

class DropTest : public BoardTest {
 protected:
  struct State {
    Rows cells;
    int score, pot, yI;
    std::string next, text;
    bool operator==(const State&) const = default;
  };
  State Now() {
    std::string next;
    for (auto& n : Line().nextList) next += std::to_string(n.digits) + "RCSrcsW."[(int(n.isBlaster) + 6) % 8];
    return {Shows(std::size_t(Board().yF - Board().yI)),
            Board().score,
            Line().pot,
            Board().yI,
            next,
            Line().potlineString};
  }
};

TEST_F(DropTest, TapsChooseAColumn) {
  Play({"1 2 3 1 2 3 1"}, "1231231");
  const std::pair<Vec2, int> taps[] = {{{-3.5f, 0}, 0}, {{3.49f, 0}, 6}, {{3.5f, 0}, -1}, {{-3.6f, 0}, -1},
                                       {{0, 5.3f}, 3},  {{0, 5.5f}, -1}, {{0, -5.5f}, -1}};
  for (auto [place, column] : taps) {
    Board().SelectColumn(place);
    EXPECT_EQ(Board().column, column) << place.x << " " << place.y;
  }
  Board().lockedColumn = 2;
  Board().SelectColumn({0.2f, 0});
  EXPECT_EQ(Board().column, -1);
  Board().TapColumn(3);
  EXPECT_EQ(Line().pot, 30);
  Board().TapColumn(2);
  EXPECT_EQ(Line().pot, 29);
  Board().lockedColumn = -1;
  Board().TapColumn(3);
  EXPECT_EQ(Line().pot, 29) << "the thrown brick is still in the air";
}

TEST_F(DropTest, ShapesOfBoards) {
  // A brick falls through cells outside the shape, and lands on the lowest free one.
  Play({". .", "x .", ". .", "x 2"}, "1313131");
  EXPECT_EQ(Board().GetFirstEmptyRow(0), 8);
  Tap({0, 0});
  EXPECT_EQ(Shows(4), (Rows{"3 .", ". .", "1 .", ". 2"}));
  // Locked bricks stay and hold up what stands on them; balloons over nothing hang.
  Play({"2 . d1", "l3 . .", "1 5 ."}, "1313131");
  At(0, 0)->AddHit(0, 0, 9);
  EXPECT_TRUE(bare->Settle());
  EXPECT_EQ(Shows(3), (Rows{"2 . d1", "l3 . .", ". 5 ."}));
  // A big brick falls with both columns free, and stands with one.
  Play({"g22 .", ". .", "4 4", "1 5"}, "1313131");
  At(0, 1)->AddHit(0, 0, 8);
  EXPECT_TRUE(bare->Settle());
  EXPECT_EQ(Shows(4), (Rows{"g22 \"", "\" \"", ". 4", "1 5"}));
  At(1, 1)->AddHit(0, 1, 8);
  EXPECT_TRUE(bare->Settle());
  EXPECT_EQ(Shows(4), (Rows{". .", "g22 \"", "\" \"", "1 5"}));
}

TEST_F(DropTest, FullColumnRefuses) {
  Rows rows(9, "1 2");
  for (std::size_t i = 0; i < rows.size(); i++) rows[i] = i % 2 ? "7 2" : "7 3";
  Play(rows, "1313131");
  Tap({0});
  EXPECT_EQ(Board().GetFirstEmptyRow(0), -1);
  Tap({0});
  EXPECT_EQ(Line().pot, 29);
}

TEST_F(DropTest, TowerRises) {
  Rows rows = {". .", ". .", ". ."};
  for (int i = 0; i < 20; i++) rows.push_back(i % 2 ? "1 2" : "3 4");
  Play(rows, "1313131");
  EXPECT_EQ(Board().yOffset, 13);
  EXPECT_EQ(Board().yI, 0);
  for (int row = 3; row < 6; row++)
    for (int x : {0, 1}) Board().BrickAt(x, row)->AddHit(0, x, row);
  EXPECT_TRUE(bare->Settle());
  EXPECT_EQ(Board().yI, 3) << "seven rows stay filled";
  for (int row = 6; row < 13; row++)
    for (int x : {0, 1}) Board().BrickAt(x, row)->AddHit(0, x, row);
  EXPECT_TRUE(bare->Settle());
  EXPECT_EQ(Board().yI, 10);
  EXPECT_FLOAT_EQ(Board().ScrollY(), 10);
}

// ---- Undo

TEST_F(DropTest, UndoRestoresEverything) {
  Play({"jb23 1 . 1", "4 1 g219 .", "z 5 p45 m2"}, "1434131", 20);
  std::vector<State> states;
  for (int column : {2, 0, 3}) {
    states.push_back(Now());
    Tap({column});
  }
  for (; !states.empty(); states.pop_back()) {
    Board().StartUndo();
    EXPECT_TRUE(bare->Settle());
    EXPECT_EQ(Now(), states.back()) << "undo of throw " << states.size();
  }
  EXPECT_TRUE(Board().undoList.empty());
}

TEST_F(DropTest, UndoInMidFlightLeavesABoardThatSettles) {
  for (float moment = 0.05f; moment < 4; moment += 0.15f) {
    SCOPED_TRACE(moment);
    Play({"b23 1 . .", "4 1 d2 .", "4 5 p45 m2"}, "1454131", 20);
    State before = Now();
    Board().TapColumn(2);
    bare->Run(moment);
    if (Board().gameState != GameState::TOUCH) continue;
    Board().StartUndo();
    EXPECT_TRUE(bare->Settle());
    EXPECT_EQ(Now(), before);
  }
}

// On the next bricks, or waiting for one.
int Held(const GamePotline& line, BoosterType booster) {
  return int(std::ranges::count(line.nextList, booster, &Next::isBlaster) +
             std::ranges::count(line.potlineToBlast, booster));
}

TEST_F(DropTest, AWildBrickAndTheBoostersAroundItOutliveEveryUndo) {
  using enum BoosterType;
  Play({"4 5 4 5"}, "1231231231", 20);
  Tap({0, 1});
  Board().PlayBoosterComet(ROW_BLASTER, {0, -5});
  bare->Settle();
  Board().OpenJar({1}, WILD_BRICK, {2, -5});
  bare->Settle();
  Board().PlayBoosterComet(STAR_BLASTER, {0, -5});
  bare->Settle();
  for (int moves : {20, 21}) {
    Board().StartUndo();
    EXPECT_TRUE(bare->Settle());
    for (auto booster : {ROW_BLASTER, WILD_BRICK, STAR_BLASTER}) EXPECT_EQ(Held(Line(), booster), 1);
    EXPECT_EQ(Line().pot, moves) << "with the move that it brought";
  }
}

// Buys, throws and takes back at random, also while the board still moves, and keeps his own books.
TEST_F(DropTest, ARandomPlayerKeepsAllThatHeBuys) {
  struct Books {
    int moves, score;
    std::array<int, 9> boosters{};  // bought and not yet thrown, by type
  };
  int undos = 0;
  for (std::uint64_t seed = 0; seed < 60; seed++) {
    Random chance(seed);
    auto level = RandomLevel(seed);
    level->isLevelBonus = false;
    level->num = 12;
    bare.reset();
    bare = std::make_unique<BareBoard>(level, seed);
    bare->Settle();
    std::vector<Books> records;
    std::array<int, 9> owned{};
    auto buy = [&](int moves, int score, int booster) {
      owned[std::size_t(booster)]++;
      for (auto& r : records) r.moves += moves, r.score += score, r.boosters[std::size_t(booster)]++;
    };
    for (int step = 0; step < 80 && bare->screen->end == BareScreen::End::NONE; step++) {
      SCOPED_TRACE(fmt::format("level {}, step {}", seed, step));
      const int column = chance.Range(0, Board().w - 1), booster = chance.Range(2, 7);
      const int act = chance.Range(0, 9);
      if (Board().undoList.empty()) records.clear();  // another part
      if (act < 5 && Board().AcceptsTap() && Board().GetFirstEmptyRow(column) >= 0) {
        const Books now{Line().pot, Board().score, owned};
        int& thrown = owned[std::size_t(Line().nextList[0].isBlaster)];
        thrown = std::max(0, thrown - 1);
        Board().TapColumn(column);
        if (Board().undoList.size() > records.size()) records.push_back(now);
      } else if (act >= 5 && Board().AcceptsBooster()) {
        if (act == 5) {
          Board().BringWildBrick({0, -5});
          buy(1, 0, int(BoosterType::WILD_BRICK));
        } else if (act == 6) {
          Line().SetPotValue(5, true);
          Board().AddBoughtScore(500);
          buy(5, 500, 0);
        } else if (act == 7) {
          Board().PlayBoosterComet(BoosterType(booster), {0, -5});
          buy(0, 0, booster);
        } else if (!records.empty()) {
          Board().StartUndo();
          while (Board().undoList.size() == records.size()) bare->Run(1 / 60.0f);
          EXPECT_EQ(Line().pot, records.back().moves);
          EXPECT_EQ(Board().score, records.back().score);
          owned = records.back().boosters;
          records.pop_back();
          undos++;
        }
      }
      bare->Run(float(chance.Range(0, 40)) / 60);
      if (bare->Quiet())
        for (int type = 2; type < 9; type++)
          ASSERT_GE(Held(Line(), BoosterType(type)), owned[std::size_t(type)]) << type;
    }
  }
  EXPECT_GT(undos, 100);
}

TEST_F(DropTest, ABoosterNeverTakesTheSlotOfAnOlderOneInTheRecord) {
  Play({"4 5 4 5"}, "1231231231", 20);
  Tap({0});
  Board().PlayBoosterComet(BoosterType::ROW_BLASTER, {0, -5});
  bare->Settle();
  Board().OpenJar({2}, BoosterType::NONE, {2, 0});  // shifts the line
  bare->Settle();
  Board().PlayBoosterComet(BoosterType::STAR_BLASTER, {0, -5});
  bare->Settle();
  Board().StartUndo();
  bare->Settle();
  EXPECT_EQ(Held(Line(), BoosterType::ROW_BLASTER), 1);
  EXPECT_EQ(Held(Line(), BoosterType::STAR_BLASTER), 1);
}

TEST_F(DropTest, ABlasterThatStillGathersOutlivesTheNextThrowsUndo) {
  Play({"1 1 . 1 5 4"}, "1232323", 20);
  Board().TapColumn(2);
  for (int i = 0; i < 200 && (Board().Flights().empty() || !Board().Rests()); i++) bare->Run(1 / 60.0f);
  ASSERT_EQ(Board().Flights().at(0)->StillGathers(), BoosterType::ROW_BLASTER);
  Tap({0});
  ASSERT_EQ(Board().undoList.size(), 2u);
  Board().StartUndo();
  bare->Settle();
  EXPECT_EQ(Held(Line(), BoosterType::ROW_BLASTER), 1);
}

TEST_F(DropTest, AnUndoBringsBackTheColoursThatTheThrowMadeNeedless) {
  Play({"1 1 . 2 3"}, "123", 20);
  Tap({2});
  ASSERT_EQ(Line().validColorsString, "23");
  Board().UndoLastMove();
  EXPECT_EQ(Line().validColorsString, "123");
}

TEST_F(DropTest, BoughtBoostersWaitForTheNextPart) {
  bare = std::make_unique<BareBoard>(MakeLevel({Part({"1 1 ."}, "1111"), Part({"2 3 2"}, "2323")}));
  bare->Settle();
  Line().SetBlasterToNext(BoosterType::COL_BLASTER, false, 0);
  Line().SetBlasterToNext(BoosterType::ROW_BLASTER, false, 2);  // earned
  Board().PlayBoosterComet(BoosterType::STAR_BLASTER, {0, -5});
  bare->Settle();
  Tap({2});
  ASSERT_EQ(Board().levelPart, 1);
  EXPECT_EQ(Line().nextList[0].isBlaster, BoosterType::STAR_BLASTER);
  EXPECT_EQ(Held(Line(), BoosterType::ROW_BLASTER), 0);
}

TEST_F(DropTest, AWildBrickThatMatchesInTheAirIsNoMiss) {
  Play({"1 1 . 4 5"}, "2323232", 20);
  Board().OpenJar({1}, BoosterType::WILD_BRICK, {2, -5});
  bare->Settle();
  Board().TapColumn(2);
  Pass();
  EXPECT_EQ(bare->moves, (std::vector<BareBoard::Move>{{true, 1}}));
}

TEST_F(DropTest, WhatLeftFromUnderACoverDoesNotComeBackWithAnUndo) {
  for (std::string covered : {"jd2", "jb"}) {
    Play({covered + " . . . 5", "4 5 4 . 4"}, "1231231", 20);
    At(0, 1)->AddHit(0, 0, At(0, 1)->y);
    Pass();
    EXPECT_EQ(At(0, 1)->balloonColor, 0) << "the feed would keep that colour";
    const Rows before = Shows(3);
    const int bricks = Board().CountLevelBricks();
    Tap({3});
    Board().StartUndo();
    bare->Settle();
    EXPECT_EQ(Shows(3), before) << covered;
    EXPECT_EQ(Board().CountLevelBricks(), bricks) << covered;
    EXPECT_FALSE(At(0, 1)->hasBalloon || At(0, 1)->isBubble) << covered;
  }
}

TEST_F(DropTest, ARingLeavesTheContentOfABubbleAlone) {
  Play({"1 1 . 4 5 tb23"}, "1232323", 20);
  Tap({2});
  EXPECT_EQ(At(5, 0)->digits, 23);
}

TEST_F(DropTest, WhatWasBoughtOutlivesAnUndo) {
  Play({"4 5 4 5"}, "1231231231", 20);
  Tap({0, 1, 2});
  Line().SetPotValue(5, true);
  Board().PlayBoosterComet(BoosterType::STAR_BLASTER, {0, -5});
  EXPECT_TRUE(bare->Settle());
  EXPECT_EQ(Line().nextList[0].isBlaster, BoosterType::STAR_BLASTER);
  Board().StartUndo();
  EXPECT_TRUE(bare->Settle());
  EXPECT_EQ(Line().pot, 23);
  EXPECT_EQ(Line().nextList[1].isBlaster, BoosterType::STAR_BLASTER)
      << "the same brick, one slot further back";
  for (int i = 0; i < 2; i++) {
    Board().StartUndo();
    EXPECT_TRUE(bare->Settle());
  }
  Tap({0, 1, 2});
  EXPECT_EQ(Line().nextList[0].isBlaster, BoosterType::STAR_BLASTER) << "out of sight, but not lost";
}

}  // namespace
