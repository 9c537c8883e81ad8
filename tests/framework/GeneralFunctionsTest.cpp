#include "framework/GeneralFunctions.h"

#include <set>

#include "engine/Engine.h"

namespace {

using G = GeneralFunctions;

TEST(GeneralFunctions, Durations) {
  const std::map<std::int64_t, std::string> texts{{0, "0:00"},       {59, "0:59"},        {3600, "60:00"},
                                                  {3601, "1:00:01"}, {90061, "25:01:01"}, {-5, "0:-05"},
                                                  {-65, "-1:-05"}};
  for (auto& [seconds, text] : texts) EXPECT_EQ(G::TimeStampToString(seconds), text);
}

TEST(GeneralFunctions, NumbersWithTheLanguagesSeparator) {
  EXPECT_EQ(G::CultureNumberToString(1234567), "1,234,567");
  EXPECT_EQ(G::CultureNumberToString(999), "999");
  EXPECT_EQ(G::CultureNumberToString(-123), "-123");
  EXPECT_EQ(G::CultureNumberToString(-1234), "-1,234");
  G::state.thousandsSeparator = [] { return std::string("."); };
  EXPECT_EQ(G::CultureNumberToString(1234567), "1.234.567");
  G::state.thousandsSeparator = [] { return std::string(); };
  EXPECT_EQ(G::CultureNumberToString(1234567), "1234567");
  G::state = {};
}

TEST(GeneralFunctions, Colours) {
  EXPECT_EQ(G::HEXtoRGB(0xFF8000), (Color{1, 128 / 255.0f, 0, 1}));
  struct Case {
    float h, s, v;
    Color color;
  };
  for (auto& c :
       {Case{0, 1, 1, {1, 0, 0}}, Case{1, 1, 1, {1, 0, 0}}, Case{1 / 3.0f, 1, 1, {0, 1, 0}},
        Case{0.5f, 1, 0.5f, {0, 0.5f, 0.5f}}, Case{2 / 3.0f, 1, 1, {0, 0, 1}},
        Case{0.9f, 0, 0.3f, {0.3f, 0.3f, 0.3f}}, Case{0.2f, 1, 0, {0, 0, 0}}, Case{2, 1, 1, {0, 0, 0}}}) {
    Color got = G::HSVtoRGB(c.h, c.s, c.v);
    EXPECT_TRUE(G::Equivalent(got.r, c.color.r) && G::Equivalent(got.g, c.color.g) &&
                G::Equivalent(got.b, c.color.b))
        << c.h << ": " << got.r << " " << got.g << " " << got.b;
  }
  EXPECT_TRUE(G::Equivalent(1.0f, 1.0005f));
  EXPECT_FALSE(G::Equivalent(1.0f, 1.001f));
}

TEST(GeneralFunctions, ShuffleReachesEveryOrder) {
  std::set<std::vector<int>> orders;
  for (int i = 0; i < 500; i++) {
    std::vector<int> list{1, 2, 3};
    G::ShuffleList(list);
    orders.insert(list);
  }
  EXPECT_EQ(orders.size(), 6u);
}

struct ClockTest : testing::Test {
  // 5 March 2026, 05:04:09 UTC, two hours less than on the player's clock.
  Engine engine{{.drawing = false, .utcMilliseconds = 1'772'687'049'000, .utcOffsetMinutes = 120}};
};

TEST_F(ClockTest, CountsEveryYearAs365Days) {
  EXPECT_EQ(G::DateTimeToPlokTime({.year = 2026}), 63'891'936'000);
  EXPECT_EQ(G::DateTimeToPlokTime({.year = 2026, .day = 2}), 63'892'022'400);
  EXPECT_EQ(G::DateTimeToPlokTime({.year = 2024, .month = 12, .day = 31, .hour = 5}),
            G::DateTimeToPlokTime({.year = 2025, .hour = 5}));
  EXPECT_EQ(G::TimeStampToDays(), 739'490 + 31 + 28 + 4);
  EXPECT_EQ(G::PlokTimeToTimeStamp(G::TimeStampToPlokTime()), "3/5/2026 07:04:09");
}

TEST_F(ClockTest, TurnsIntoSecondsSince1970) {
  EXPECT_EQ(G::PlokTimeToEpoch(62'125'920'000), 14 * 86'400);
  EXPECT_EQ(G::PlokTimeToEpoch(G::TimeStampToPlokTime()), 1'772'687'049 + 7200) << "on the local clock";
  EXPECT_EQ(TimeUtility::EpochTime(), 1'772'687'049);
  EXPECT_EQ(TimeUtility::EpochTime(TimeUtility::Now()), 1'772'687'049 + 7200);
  EXPECT_EQ(TimeUtility::EpochTime({.year = 2040}), 2'208'988'800) << "beyond 32 bits";
}

}  // namespace
