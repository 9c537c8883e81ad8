// The life of objects, components and routines.
#include "engine/Engine.h"
#include "engine/Scene.h"

namespace {

std::vector<std::string> told;

struct Teller final : Component {
  std::string label;
  Ref<SceneObject> other;
  void OnCreate() override { told.push_back(label + " create"); }
  void OnEnable() override { told.push_back(label + " enable"); }
  void OnStart() override { told.push_back(label + " start"); }
  void OnUpdate() override { told.push_back(label + " update"); }
  void OnDisable() override { told.push_back(label + " disable"); }
  void OnDestroy() override { told.push_back(label + " destroy"); }
  void Bind(Fields& f) override { f("label", label)("other", other); }

  Routine SwitchOffAndGoOn() {
    Owner()->SetActive(false);
    told.push_back("still here");
    co_await NextFrame();
    told.push_back("never");
  }
  Routine Part() {
    co_await Seconds(0.05f);
    told.push_back("part");
  }
  Routine Whole() {
    co_await Part();
    told.push_back("whole");
  }
  Routine WaitFor(Ref<Teller> part) {
    co_await part->Part();
    told.push_back("went on");
  }
};
const Register<Teller> type;

class LifeTest : public testing::Test {
 protected:
  void SetUp() override { told.clear(); }
  Engine engine{{.drawing = false}};

  Ref<Teller> NewTeller(std::string label, Ref<SceneObject> parent = {}) {
    auto o = NewObject(label, parent);
    auto t = o->Add<Teller>();
    t->label = label;
    return t;
  }
};

TEST_F(LifeTest, CopyWakesParentsFirstAndStartsBeforeTheFirstUpdate) {
  auto original = NewObject("original");
  original->SetActive(false);
  auto a = original->Add<Teller>();
  a->label = "a";
  auto child = NewObject("child", original);
  auto b = child->Add<Teller>();
  b->label = "b";
  a->other = child;
  EXPECT_TRUE(told.empty());

  auto copy = Instantiate(original);
  copy->SetActive(true);
  EXPECT_EQ(told, (std::vector<std::string>{"a create", "b create", "a enable", "b enable"}));
  EXPECT_EQ(copy->Get<Teller>()->other, copy->Child(0)) << "references inside the tree point into the copy";
  told.clear();
  engine.Frame(0.02);
  EXPECT_EQ(told, (std::vector<std::string>{"a start", "b start", "a update", "b update"}));
}

TEST_F(LifeTest, DestroyRunsAtOnceAndEmptiesReferences) {
  auto t = NewTeller("t");
  auto object = t->Owner();
  told.clear();
  Destroy(object);
  EXPECT_EQ(told, (std::vector<std::string>{"t disable", "t destroy"}));
  EXPECT_FALSE(object);
  EXPECT_FALSE(t);
  EXPECT_THROW(t->Owner(), EmptyRef);
  EXPECT_FALSE(FindObject("t", true));
}

TEST_F(LifeTest, RoutineThatSwitchesItsObjectOffRunsToItsNextWait) {
  auto t = NewTeller("t");
  auto handle = t->StartRoutine(t->SwitchOffAndGoOn());
  EXPECT_FALSE(handle.Running());
  for (int i = 0; i < 3; i++) engine.Frame(0.02);
  EXPECT_EQ(std::count(told.begin(), told.end(), "still here"), 1);
  EXPECT_EQ(std::count(told.begin(), told.end(), "never"), 0);
}

TEST_F(LifeTest, AwaitedPartEndsWithItsObjectAndTheOtherGoesOn) {
  auto t = NewTeller("t"), part = NewTeller("p");
  t->StartRoutine(t->Whole());
  t->StartRoutine(t->WaitFor(part));
  Destroy(part->Owner());
  told.clear();
  for (int i = 0; i < 6; i++) engine.Frame(0.02);
  std::erase_if(told, [](auto& s) { return s.ends_with("update") || s.ends_with("start"); });
  EXPECT_EQ(told, (std::vector<std::string>{"part", "whole", "went on"}));
}

}  // namespace
