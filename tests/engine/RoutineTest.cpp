// Routines: what they wait for, and whose end is theirs.
#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/Scene.h"
#include "engine/Time.h"

namespace {

using Lines = std::vector<std::string>;
Lines told;

// Tells when it goes: with it goes what a routine holds.
struct Held {
  std::string name;
  ~Held() { told.push_back(name + " let go"); }
};

struct Runner final : Component {
  bool ready = false;

  Routine Steps() {
    told.push_back("at once");
    co_await NextFrame();
    told.push_back("next frame");
    co_await Seconds(0.03f);
    told.push_back("seconds");
    co_await Seconds(0);
    told.push_back("no seconds");
    co_await EndOfFrame();
    told.push_back("end of frame");
  }
  Routine WaitReady() {
    co_await Until([this] { return ready; });
    told.push_back("ready");
  }
  Routine SwitchOffAndGoOn() {
    Owner()->SetActive(false);
    told.push_back("still here");
    co_await NextFrame();
    told.push_back("never");
  }
  Routine DestroyAndGoOn() {
    Destroy(Owner());
    ready = true;
    told.push_back("still here");
    co_await NextFrame();
    told.push_back("never");
  }
  Routine Hold(std::string name, float seconds) {
    Held held{name};
    co_await Seconds(seconds);
    told.push_back(name + " done");
  }
  Routine WaitFor(Ref<Runner> other, std::string name, float seconds) {
    co_await other->Hold(name, seconds);
    told.push_back("went on after " + name);
  }
  // Three deep: this one waits for `middle`, which waits for `last`.
  Routine WaitForBoth(Ref<Runner> middle, Ref<Runner> last) {
    co_await middle->WaitFor(last, "part", 0.05f);
    told.push_back("top went on");
  }
  Routine Throw() {
    co_await NextFrame();
    throw std::runtime_error("broken");
  }
  Routine Catch() {
    bool caught = false;
    try {
      co_await Throw();
    } catch (const std::runtime_error&) {
      caught = true;
    }
    co_await NextFrame();
    told.push_back(caught ? "caught" : "missed");
  }
  Routine AskTheEmpty() {
    Ref<Runner> nobody;
    co_await Until([=] { return nobody->ready; });
    told.push_back("never");
  }
  Routine Fixed(int steps) {
    for (int i = 0; i < steps; i++) {
      co_await FixedStep();
      told.push_back("step");
    }
  }
};
const Register<Runner> runner;

class RoutineTest : public testing::Test {
 protected:
  void SetUp() override {
    told.clear();
    SetLogSink([this](Severity, std::string_view line) { lines.emplace_back(line); });
  }
  void TearDown() override { SetLogSink({}); }
  Ref<Runner> NewRunner(const char* name = "runner") { return NewObject(name)->Add<Runner>(); }
  Lines Frames(int count = 1) {
    told.clear();
    for (int i = 0; i < count; i++) engine.Frame(0.02);
    return told;
  }
  Engine engine{{.drawing = false}};
  Lines lines;
};

TEST_F(RoutineTest, EachWaitTakesItsTime) {
  auto r = NewRunner();
  auto handle = r->StartRoutine(r->Steps());
  EXPECT_EQ(told, Lines{"at once"});
  EXPECT_EQ(Frames(), Lines{"next frame"});
  EXPECT_EQ(Frames(), Lines());
  EXPECT_EQ(Frames(), Lines{"seconds"});
  EXPECT_EQ(Frames(), (Lines{"no seconds", "end of frame"})) << "at least one frame each";
  EXPECT_FALSE(handle.Running());
}

TEST_F(RoutineTest, AConditionIsFirstAskedInTheNextFrame) {
  auto r = NewRunner();
  r->ready = true;
  r->StartRoutine(r->WaitReady());
  EXPECT_EQ(told, Lines());
  EXPECT_EQ(Frames(), Lines{"ready"});
}

TEST_F(RoutineTest, TimeThatStandsStillStopsWaitsAndFixedSteps) {
  auto r = NewRunner();
  r->StartRoutine(r->Fixed(100));
  r->StartRoutine(r->Hold("held", 0.05f));
  Time::SetScale(0);
  EXPECT_EQ(Frames(5), Lines());
  Time::SetScale(1);
  told.clear();
  engine.Frame(5);  // a hitch counts as 0.1 s
  EXPECT_EQ(std::count(told.begin(), told.end(), "step"), 5);
  EXPECT_EQ(told.back(), "held let go");
}

TEST_F(RoutineTest, RunsOnWhenItSwitchesOffOrDestroysItsObject) {
  for (auto routine : {&Runner::SwitchOffAndGoOn, &Runner::DestroyAndGoOn}) {
    auto r = NewRunner();
    told.clear();
    auto handle = r->StartRoutine((*r.*routine)());
    EXPECT_EQ(told, Lines{"still here"});
    EXPECT_FALSE(handle.Running());
    EXPECT_EQ(Frames(3), Lines());
  }
}

TEST_F(RoutineTest, EndsWithItsObjectOrByItsHandleNotWithADisabledComponent) {
  auto r = NewRunner();
  auto start = [&](const char* name) { return r->StartRoutine(r->Hold(name, 0.03f)); };
  start("off");
  r->Owner()->SetActive(false);
  EXPECT_EQ(told, Lines{"off let go"});
  start("refused");
  EXPECT_EQ(lines.size(), 1u) << "on an inactive object";
  r->Owner()->SetActive(true);
  start("stopped").Stop();
  start("disabled");
  r->SetEnabled(false);
  EXPECT_EQ(Frames(3), (Lines{"disabled done", "disabled let go"}));
}

TEST_F(RoutineTest, EndsWithTheComponentWhoseMethodItIs) {
  auto executor = NewRunner("executor"), r = NewRunner();
  auto handle = executor->StartRoutine(r->Hold("guest", 100));
  auto own = r->StartRoutine(r->Hold("own", 100));
  Destroy(r);
  EXPECT_FALSE(own.Running());
  EXPECT_EQ(Frames(), Lines{"guest let go"});
  EXPECT_FALSE(handle.Running());
}

TEST_F(RoutineTest, APartWhoseObjectIsGoneEndsAndTheOtherGoesOn) {
  auto top = NewRunner(), middle = NewRunner(), last = NewRunner();
  top->StartRoutine(top->WaitFor(last, "part", 100));
  Destroy(last->Owner());
  EXPECT_EQ(Frames(), (Lines{"part let go", "went on after part"}));

  last = NewRunner();
  top->StartRoutine(top->WaitForBoth(middle, last));
  Destroy(middle->Owner());
  EXPECT_EQ(Frames(), (Lines{"part let go", "top went on"}));
  EXPECT_EQ(Frames(5), Lines()) << "the last part ended with the one that waited for it";
}

TEST_F(RoutineTest, AnExceptionGoesToWhoWaitsAndNoFurther) {
  auto r = NewRunner("Anna");
  r->StartRoutine(r->Catch());
  EXPECT_EQ(Frames(3), Lines{"caught"});
  EXPECT_EQ(lines, Lines());
  r->StartRoutine(r->Throw());
  r->StartRoutine(r->AskTheEmpty());
  r->StartRoutine(r->Hold("other", 0.01f));
  EXPECT_EQ(Frames(3), (Lines{"other done", "other let go"}));
  ASSERT_EQ(lines.size(), 2u);
  EXPECT_EQ(lines[0], "a routine of Anna: broken");
}

}  // namespace

TEST(DeadRoutine, OfAComponentThatIsGoneDoesNotStart) {
  Engine engine({.drawing = false});
  told.clear();
  auto object = NewObject("host");
  auto other = object->Add<Runner>();
  Runner& runner = *object->Add<Runner>();
  Destroy(Ref<Component>(runner));  // its memory stays until the end of the frame
  other->StartRoutine(runner.Steps());
  for (int i = 0; i < 5; i++) engine.Frame(0.02);
  EXPECT_EQ(told, Lines());
}
