// From a section file's text to boards, and what is no board.
#include "data/LevelFile.h"

#include <random>

#include "framework/Json.h"

namespace {

// Builds the JSON that LoadParts takes: an array with a single part, whose CELLMAP is the given
// rows. The text in more is pasted straight behind the rows, so it has to begin with its own
// comma, as in ,"COLORS":4. Doubled braces are how fmt writes a literal brace. The parse error is
// checked with EXPECT, because a gtest ASSERT can't be used in a function that returns a value.
JsonValue Parts(std::string_view rows, std::string_view more = "") {
  std::string error;
  auto parts = JsonValue::Parse(fmt::format(R"([{{"CELLMAP":{}{}}}])", rows, more), &error);
  EXPECT_EQ(error, "") << rows;
  return parts;
}

TEST(LevelFile, ReadsCells) {
  struct Case {
    const char* text;
    bool active;
    std::string letters;
    int digits;
  };
  // A digits value of -1 means that the cell named no number, while 0 stands for one that can't be
  // used: digits broken by a letter or space ("1b2", "7 1") or too large ("j99999999999"). Spaces
  // at the end do no harm, so "7  " is 7. Some letters bring their own values: "i2" repeats its
  // letter to "iii", "m" alone gets 3, and "s" is 1234 even when a digit follows. An x makes the
  // cell inactive and ends the reading, so "ax7" keeps the a but never gets to the 7.
  const Case cases[] = {
      {"", true, "", -1},       {" ", true, "", -1},
      {"23", true, "", 23},     {"ab3", true, "ab", 3},
      {"i2", true, "iii", 2},   {"m", true, "m", 3},
      {"m5", true, "m", 5},     {"ax7", false, "a", -1},
      {"s", true, "s", 1234},   {"s2", true, "s", 1234},
      {"sx", false, "s", 1234}, {"g233", true, "g", 233},
      {"1b2", true, "", 0},     {"7  ", true, "", 7},
      {"7 1", true, "", 0},     {"j99999999999", true, "j", 0},
      {"c J", true, "cJ", -1},
  };
  for (auto& c : cases) {
    CellMap cell = LevelFile::ReadCell(c.text);
    EXPECT_EQ(cell.isActive, c.active) << c.text;
    EXPECT_EQ(cell.alphas, c.letters) << c.text;
    EXPECT_EQ(cell.digits, c.digits) << c.text;
  }
}

TEST(LevelFile, ReadsTags) {
  struct Case {
    const char* entry;
    int pot, seed, difficulty, tutorial;
    bool hard;
  };
  // The empty entry shows the defaults. Fractions are cut, not rounded (35.9 becomes 35), SEED is
  // held between 0 and 5 (9 becomes 5, -2 becomes 0), and a POT that is text falls back to 40.
  // HARD makes a level hard even when its value is false.
  const Case cases[] = {
      {R"({})", 40, 3, 2, 0, false},
      {R"({"POT":35.9,"SEED":2.7,"DF":4,"TUTORIAL":13,"HARD":false})", 35, 2, 4, 13, true},
      {R"({"SEED":9})", 40, 5, 2, 0, false},
      {R"({"SEED":-2,"POT":"many"})", 40, 0, 2, 0, false},
  };
  for (auto& c : cases) {
    Level level;
    level.tutorial = 7;  // an entry without lesson ends the one there was
    LevelFile::ReadTags(level, JsonValue::Parse(c.entry));
    EXPECT_EQ(level.pot, c.pot) << c.entry;
    EXPECT_EQ(int(level.seed), c.seed) << c.entry;
    EXPECT_EQ(level.difficulty, c.difficulty) << c.entry;
    EXPECT_EQ(level.tutorial, c.tutorial) << c.entry;
    EXPECT_EQ(level.hard, c.hard) << c.entry;
  }
}

TEST(LevelFile, FillsLowBoardsUpFromTheTopAndReplacesParts) {
  Level level;
  // The same part is loaded twice on purpose: the second load has to replace the first, which is
  // why data holds one part afterwards and not two.
  ASSERT_TRUE(
      LevelFile::LoadParts(level, Parts(R"([["","1"],["x","2"],["s","3"]])", R"(,"NEXT":"1J")"), 10).empty());
  ASSERT_TRUE(
      LevelFile::LoadParts(level, Parts(R"([["","1"],["x","2"],["s","3"]])", R"(,"NEXT":"1J")"), 10).empty());
  ASSERT_EQ(level.data.size(), 1u);
  const LevelData& part = *level.data[0];
  EXPECT_EQ(part.width, 2);
  EXPECT_EQ(part.height, 10);
  // cellMap takes the column first, then the row. Three rows on a board of 10 get seven empty ones
  // above them, so the first row of the text lands in row 7 and the x of the second in row 8.
  EXPECT_TRUE(part.cellMap(1, 6).IsEmpty());
  EXPECT_EQ(part.cellMap(1, 7).digits, 1);
  EXPECT_FALSE(part.cellMap(0, 8).isActive);
  // NEXT was given as "1J" and is kept in lower case.
  EXPECT_EQ(part.next, "1j");
  EXPECT_TRUE(level.loaded);
  EXPECT_TRUE(level.simonColorsNeeded);

  // Twelve rows of one column: an empty one on top, then eleven bricks. The empty row is needed
  // because a board whose columns are all full is refused. Ten is only the least height, so the
  // higher board keeps its 12 rows.
  std::string tower = "[[\"\"]";
  for (int i = 0; i < 11; i++) tower += ",[\"1\"]";
  ASSERT_TRUE(LevelFile::LoadParts(level, Parts(tower + "]"), 10).empty());
  EXPECT_EQ(level.data[0]->height, 12);
}

// The brick count decides the score needed for stars, the colours decide what the feed may bring.
TEST(LevelFile, CountsBricksAndColours) {
  struct Case {
    const char* rows;
    const char* more;
    bool bonus;
    int bricks;
    const char* colours;
  };
  // Each digit of a plain cell is a layer and counts as a brick: "123" and "j" make 4. In "g223"
  // the first two digits are the size, so it counts 2 x 2 = 4 bricks, and the 3 is its colour.
  // COLORS is a least number of colours, filled up from the lowest: 4 turns 2 and 4 into 1234,
  // while 1 leaves them at 24. Colours in NEXT count too. A z is a brick except in a bonus level,
  // and the 8 of "d8" adds no colour.
  const Case cases[] = {
      {R"([["2","4",""]])", R"(,"COLORS":4)", false, 2, "1234"},
      {R"([["2","4",""]])", R"(,"COLORS":1)", false, 2, "24"},
      {R"([["1",""]])", R"(,"NEXT":"5")", false, 1, "15"},
      {R"([["123","j",""]])", "", false, 4, "123"},
      {R"([["i","m2",""]])", R"(,"COLORS":2)", false, 1, "12"},
      {R"([["g223","",""],["","","1"]])", "", false, 5, "13"},
      {R"([["g22","","1"],["","",""]])", "", false, 5, "1"},
      {R"([["z","1",""]])", "", false, 2, "1"},
      {R"([["z","1",""]])", "", true, 1, "1"},
      {R"([["d8","d2",""]])", "", false, 2, "2"},
  };
  for (auto& c : cases) {
    Level level;
    // Has to be set before LoadParts, which counts the bricks and treats z by this flag.
    level.isLevelBonus = c.bonus;
    auto faults = LevelFile::LoadParts(level, Parts(c.rows, c.more), 10);
    // The message is only put together when the check fails, so faults[0] is not touched while the
    // list is empty.
    ASSERT_TRUE(faults.empty()) << c.rows << faults[0].what;
    EXPECT_EQ(level.bricksForMinimumScore, 40 + c.bricks) << c.rows;
    EXPECT_EQ(level.data[0]->colorString, c.colours) << c.rows;
  }
}

TEST(LevelFile, NamesWhatNoBoardCouldPlay) {
  struct Case {
    const char* rows;
    const char* more;
    const char* place;  // how the report begins
  };
  // Rows and columns in a report count from 1. "g21" is two wide and stands in the last column, so
  // it reaches over the edge; "g12" is two high and covers the "1" below it. A 0 is no layer,
  // wherever it stands in the number.
  const Case cases[] = {
      {R"([])", "", "F: part 1: there are no rows"},
      {R"([["1","","","","","","",""]])", "", "F: part 1, row 1: 8 columns"},
      {R"([["","1"],["1"]])", "", "F: part 1, row 2: 1 cells"},
      {R"([["",""]])", "", "F: part 1: there is nothing to clear"},
      {R"([["",""],["","10"]])", "", "F: part 1, row 2, column 2: \"10\": a layer"},
      {R"([["","102"]])", "", "F: part 1, row 1, column 2: \"102\": a layer"},
      {R"([["","3c"]])", "", "F: part 1, row 1, column 2: \"3c\": letters stand before"},
      {R"([["","q"]])", "", "F: part 1, row 1, column 2: \"q\": nothing can clear"},
      {R"([["","d6"]])", "", "F: part 1, row 1, column 2: \"d6\": a balloon"},
      {R"([["","g21"]])", "", "F: part 1, row 1, column 2: the big brick reaches over"},
      {R"([["g12",""],["1",""]])", "", "F: part 1, row 1, column 1: the cells that a big brick covers"},
      {R"([["1"],["1"],["1"],["1"],["1"],["1"],["1"],["1"],["1"],["1"]])", "",
       "F: part 1: every column is full"},
      {R"([["8",""]])", R"(,"COLORS":0)", "F: part 1: no colour"},
      {R"([["1",""]])", R"(,"NEXT":"1g")", "F: part 1: NEXT"},
  };
  for (auto& c : cases) {
    Level level;
    auto faults = LevelFile::LoadParts(level, Parts(c.rows, c.more), 10);
    // ASSERT leaves the test here if there is no fault, since the next line reads the first one.
    ASSERT_FALSE(faults.empty()) << c.rows;
    EXPECT_TRUE(faults[0].Place("F").starts_with(c.place)) << faults[0].Place("F");
    EXPECT_FALSE(level.loaded);
  }
}

TEST(LevelFile, ABadReplacementLeavesTheLevelAsItWas) {
  Level level;
  ASSERT_TRUE(LevelFile::LoadParts(level, Parts(R"([["1",""]])"), 10).empty());
  // The elements are pointers, so the comparison below asks for the very same part, not for one
  // with equal content.
  auto before = level.data;
  EXPECT_FALSE(LevelFile::LoadParts(level, Parts(R"([["10",""]])"), 10).empty());
  EXPECT_EQ(level.data, before);
  EXPECT_TRUE(level.loaded);
}

// Whatever a damaged file says, each level is refused with a reason or is a board of at most 7 columns.
TEST(LevelFile, SurvivesDamage) {
  const std::string good =
      R"({"DATA":[{"POT":20,"SEED":3,"DATA":[{"CELLMAP":[["2","g21","","j3"],["b12","","s","i2"]],)"
      R"("NEXT":"123","COLORS":4}]},{"BONUS":1,"DATA":[{"CELLMAP":[["z","1","x"]],"COLORS":3}]}]})";
  // The undamaged text must have no other fault, or the runs below would start from a file that
  // was already refused.
  ASSERT_EQ(LevelFile::Check(JsonValue::Parse(good)).size(), 1u) << "only the number of levels";
  // A fixed seed, so that a failing run can be repeated.
  std::mt19937 random(7);
  const std::string letters = "0123456789abcdefghijklmnopqrstuvwxyz[]{}\",:-. ";
  for (int run = 0; run < 20000; run++) {
    std::string text = good;
    // One to four changes for each run. Together they erase at most 28 characters, far fewer than
    // the text has, so it never gets empty and the remainder by its size stays defined.
    for (int i = 0; i <= run % 4; i++) {
      const std::size_t at = random() % text.size();
      switch (random() % 4) {
        case 0: text[at] = letters[random() % letters.size()]; break;
        case 1: text.erase(at, random() % 8); break;
        case 2: text.insert(at, 1, letters[random() % letters.size()]); break;
        case 3: text.insert(at, text.substr(random() % text.size(), random() % 20)); break;
      }
    }
    // The text often is no JSON any more. No error is asked for, and Check and the loop below have
    // to cope with whatever value comes back.
    JsonValue file = JsonValue::Parse(text);
    for (auto& fault : LevelFile::Check(file)) ASSERT_FALSE(fault.what.empty());
    for (auto& entry : file["DATA"].Items()) {
      Level level;
      LevelFile::ReadTags(level, entry);
      // Only boards that were accepted are looked at; a refused level has no promise to keep.
      if (LevelFile::LoadParts(level, entry["DATA"], 10).empty())
        for (auto& part : level.data)
          ASSERT_TRUE(part->width >= 1 && part->width <= 7 && !part->colorString.empty());
    }
  }
}

}  // namespace
