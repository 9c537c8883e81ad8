// Operations called by name from content files.
#include "engine/Calls.h"

#include "engine/ContentFixture.h"

namespace {

struct TestShop final : Component {
  std::string heard;
  void Buy(int count, std::string what) { heard = std::to_string(count) + " " + what; }
  void Close() { heard = "closed"; }
  Routine Open(float) {
    heard = "opening";
    co_await NextFrame();
    heard = "open";
  }
  void Bind(Fields& f) override {
    using T = TestShop;
    f("Buy", &T::Buy)("Close", &T::Close)("Open", &T::Open);
  }
};
const Register<TestShop> shop;

using CallsTest = ContentTest;

TEST_F(CallsTest, GoToTheNearestThatNamesThemOrToTheOneMeant) {
  auto outer = NewObject("Outer")->Add<TestShop>();
  auto inner = NewObject("Inner", outer->Owner())->Add<TestShop>();
  auto other = NewObject("Other", outer->Owner())->Add<TestShop>();
  auto button = NewObject("Button", inner->Owner());
  EXPECT_TRUE(Calls::Run(button, "Buy 3 red bricks"));
  EXPECT_EQ(inner->heard, "3 red bricks");
  EXPECT_EQ(outer->heard, "");
  EXPECT_TRUE(Calls::Run(button, "#Other.Close"));
  EXPECT_EQ(other->heard, "closed");
  EXPECT_TRUE(Calls::Run(button, "#Outer.Open 0.5"));
  EXPECT_EQ(outer->heard, "opening");
  engine->Frame(0.02);
  EXPECT_EQ(outer->heard, "open") << "a method that is a routine is started";
  EXPECT_TRUE(lines.empty());
  EXPECT_TRUE(Calls::Known(button, "Close"));

  for (auto wrong : {"Sell", "Buy", "Buy many bricks", "Close now", "#Nobody.Close", "#Other", ""}) {
    lines.clear();
    EXPECT_FALSE(Calls::Run(button, wrong)) << wrong;
    EXPECT_EQ(lines.size(), 1u) << wrong;
  }
}

}  // namespace
