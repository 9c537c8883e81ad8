// The life of objects and components: when each callback comes, what a copy holds, what destruction leaves
// behind.
#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/Scene.h"
#include "engine/objects/World.h"

namespace {

using Lines = std::vector<std::string>;
Lines told;

struct LifeNote {
  std::string text;
  Ref<SceneObject> about;
  void Bind(Fields& f) { f("text", text)("about", about); }
};

struct Teller final : Component {
  std::string label;
  Ref<SceneObject> other;
  std::vector<Ref<Teller>> friends;
  std::map<std::string, Ref<SceneObject>> places;
  std::shared_ptr<LifeNote> note;
  int secret = 0;  // not named in Bind
  std::function<void(Teller&)> onCreate, onStart, onUpdate, onDestroy;

  void Tell(const char* what, const std::function<void(Teller&)>& more = {}) {
    told.push_back(label + " " + what);
    if (more) more(*this);
  }
  void OnCreate() override { Tell("create", onCreate); }
  void OnEnable() override { Tell("enable"); }
  void OnStart() override { Tell("start", onStart); }
  void OnUpdate() override { Tell("update", onUpdate); }
  void OnDisable() override { Tell("disable"); }
  void OnDestroy() override { Tell("destroy", onDestroy); }
  void Bind(Fields& f) override {
    f("label", label)("other", other)("friends", friends)("places", places)("note", note);
  }
};
const Register<Teller> type;

class LifeTest : public testing::Test {
 protected:
  void SetUp() override { told.clear(); }
  void TearDown() override { SetLogSink({}); }
  Engine engine{{.drawing = false}};

  Ref<Teller> NewTeller(std::string label, Ref<SceneObject> parent = {}, bool active = true) {
    auto o = NewObject(label, parent);
    o->SetActive(false);
    auto t = o->Add<Teller>();
    t->label = label;
    o->SetActive(active);
    return t;
  }
  Lines Frame() {
    told.clear();
    engine.Frame(0.02);
    return told;
  }
};

TEST_F(LifeTest, CopyWakesParentsFirstAndStartsBeforeTheFirstUpdate) {
  auto a = NewTeller("a", {}, false);
  NewTeller("b", a->Owner());
  NewTeller("sleeper", a->Owner(), false);
  NewTeller("c", a->Owner()->Child(0));
  EXPECT_EQ(told, Lines());

  auto copy = Instantiate(a->Owner());
  copy->SetActive(true);
  EXPECT_EQ(told, (Lines{"a create", "b create", "c create", "a enable", "b enable", "c enable"}));
  EXPECT_EQ(Frame(), (Lines{"a start", "b start", "c start", "a update", "b update", "c update"}));
  copy->Find("sleeper")->SetActive(true);
  EXPECT_EQ(Frame(), (Lines{"sleeper start", "a update", "b update", "c update", "sleeper update"}));
}

TEST_F(LifeTest, WhatIsAddedWhileWakingDisturbsNobody) {
  auto a = NewTeller("a", {}, false);
  auto b = NewTeller("b", a->Owner());
  a->onCreate = [&](Teller& self) { self.Owner()->Add<Teller>()->label = "added"; };
  b->onCreate = [](Teller& self) { self.Owner()->SetActive(false); };
  a->Owner()->SetActive(true);
  EXPECT_EQ(told, (Lines{"a create", " create", " enable", "b create", "a enable"}))
      << "a component may switch its object off while it is created";
}

TEST_F(LifeTest, WhatAnUpdateMakesStartsInTheSameFrame) {
  auto a = NewTeller("a");
  Frame();
  a->onUpdate = [&](Teller& self) {
    self.onUpdate = nullptr;
    NewTeller("b");
    told.push_back("a set b up");
  };
  EXPECT_EQ(Frame(), (Lines{"a update", "b create", "b enable", "a set b up", "b start"}));
  EXPECT_EQ(Frame(), (Lines{"a update", "b update"}));
}

TEST_F(LifeTest, UpdatesKeepTheOrderOfTheirStarts) {
  auto a = NewTeller("a"), b = NewTeller("b");
  NewTeller("c");
  Frame();
  a->SetEnabled(false);
  EXPECT_EQ(Frame(), (Lines{"b update", "c update"}));
  a->SetEnabled(true);
  b->Owner()->SetActive(false);
  b->Owner()->SetActive(true);
  EXPECT_EQ(Frame(), (Lines{"a update", "b update", "c update"})) << "each once, each in its old place";
}

TEST_F(LifeTest, AnExceptionCostsOneCallback) {
  Lines lines;
  SetLogSink([&](Severity, std::string_view line) { lines.emplace_back(line); });
  auto a = NewTeller("a");
  NewTeller("b");
  Frame();
  a->onUpdate = [](Teller& self) { self.other->SetActive(false); };
  EXPECT_EQ(Frame(), (Lines{"a update", "b update"}));
  EXPECT_EQ(Frame(), (Lines{"a update", "b update"}));
  EXPECT_EQ(lines.size(), 2u);
  EXPECT_TRUE(lines[0].starts_with("Teller: ")) << lines[0];
}

TEST_F(LifeTest, DestroyRunsAtOnceAndEmptiesReferences) {
  auto t = NewTeller("t");
  auto child = NewTeller("child", t->Owner()), sleeper = NewTeller("sleeper", t->Owner(), false);
  auto object = t->Owner();
  t->other = child->Owner();
  child->onDestroy = [&](Teller& self) {
    EXPECT_EQ(self.Owner()->Parent(), object) << "references still read";
    Destroy(object);
    Destroy(self.Owner());
  };
  told.clear();
  Destroy(object);
  EXPECT_EQ(told, (Lines{"t disable", "child disable", "t destroy", "child destroy"}))
      << "what never woke has nothing to say";
  EXPECT_FALSE(object || t || child || sleeper);
  EXPECT_THROW(t->Owner(), EmptyRef);
  EXPECT_FALSE(FindObject("t", true));
  EXPECT_EQ(Frame(), Lines());
}

TEST_F(LifeTest, AnObjectMayDestroyItselfAndWhatItWalksOver) {
  auto parent = NewTeller("parent");
  for (int i = 0; i < 3; i++) NewTeller("row", parent->Owner());
  Frame();
  parent->onUpdate = [](Teller& self) {
    for (auto& row : self.Owner()->Children()) Destroy(row);
    EXPECT_EQ(self.Owner()->ChildCount(), 0);
    Destroy(self.Owner());
    self.label += " still";
    self.Tell("here");
  };
  Frame();
  EXPECT_EQ(told.back(), "parent still here");
  EXPECT_FALSE(parent);
  EXPECT_EQ(Frame(), Lines());
}

TEST_F(LifeTest, DestroysOneComponentOrLater) {
  auto t = NewTeller("t");
  auto second = t->Owner()->Add<Teller>();
  Frame();
  Destroy(second);
  EXPECT_EQ(told.back(), " destroy");
  EXPECT_EQ(t->Owner()->GetAll<Teller>().size(), 1u);
  Destroy(t->Owner(), 0.05f);
  engine.Frame(0.02);
  EXPECT_TRUE(t);
  engine.Frame(0.04);
  EXPECT_FALSE(t);
}

TEST_F(LifeTest, ACopyRefersIntoItselfAndHoldsWhatBindNames) {
  auto outside = NewObject("outside");
  auto a = NewTeller("a"), b = NewTeller("b", a->Owner());
  auto second = a->Owner()->Add<Teller>();
  a->other = b->Owner();
  a->friends = {b, second, {}};
  a->places = {{"in", b->Owner()}, {"out", outside}};
  a->note = std::make_shared<LifeNote>(LifeNote{"text", b->Owner()});
  a->secret = 7;
  second->label = "second";
  auto gone = NewObject("gone");
  second->other = gone;
  Destroy(gone);
  b->SetEnabled(false);

  auto copy = Instantiate(a->Owner());
  auto copies = copy->GetAll<Teller>();
  auto inner = copy->Child(0);
  ASSERT_EQ(copies.size(), 2u);
  auto c = copies[0];
  EXPECT_EQ(c->label, "a");
  EXPECT_EQ(copies[1]->label, "second");
  EXPECT_FALSE(copies[1]->other);
  EXPECT_EQ(c->other, inner);
  EXPECT_EQ(c->friends, (std::vector<Ref<Teller>>{inner->Get<Teller>(), copies[1], {}}));
  EXPECT_EQ(c->places["in"], inner);
  EXPECT_EQ(c->places["out"], outside);
  EXPECT_EQ(c->note->about, inner);
  EXPECT_EQ(a->note->about, b->Owner()) << "the original keeps its own";
  EXPECT_EQ(c->secret, 0);
  EXPECT_FALSE(inner->Get<Teller>()->Enabled());
}

TEST_F(LifeTest, KeepsTheWorldPlaceWhenMoved) {
  auto from = NewObject("from"), to = NewObject("to"), moved = NewObject("moved", from);
  from->position = {2, 1}, from->angle = 30, from->scale = {2, 2}, from->size = {4, 4};
  to->position = {-1, 3}, to->angle = -60, to->scale = {0.5f, 0.5f}, to->size = {3, 3};
  moved->Fill();
  moved->pivot = {0, 1};
  moved->position = {1, 0};
  Vec2 place = moved->WorldPosition(), size = moved->ActualSize() * moved->WorldScale();
  moved->SetParent(to);
  EXPECT_LT((moved->WorldPosition() - place).Length(), 1e-4f);
  EXPECT_LT((moved->ActualSize() * moved->WorldScale() - size).Length(), 1e-4f);
  EXPECT_NEAR(moved->WorldAngle(), 30, 1e-4f);
  moved->SetParent({}, false);
  EXPECT_EQ(moved->angle, 90) << "without it, its own numbers stay";
  to->SetParent(moved);
  moved->SetParent(to);
  EXPECT_FALSE(moved->Parent()) << "never below itself";
}

TEST_F(LifeTest, SiblingsAreOrdered) {
  auto parent = NewObject("parent");
  for (auto name : {"a", "b", "c", "d"}) NewObject(name, parent);
  auto order = [&] {
    std::string names;
    for (auto& c : parent->Children()) names += c->name;
    return names;
  };
  auto a = parent->Child(0), b = parent->Child(1), d = parent->Child(3);
  a->SetLast();
  EXPECT_EQ(order(), "bcda");
  d->SetInFrontOf(b);
  EXPECT_EQ(order(), "bdca");
  a->SetBehind(b);
  EXPECT_EQ(order(), "abdc");
  b->SetBehind(parent->Child(3));
  EXPECT_EQ(order(), "adbc");
}

struct TheOne final : Component {
  static Once<TheOne> Instance;
  void OnCreate() override { Instance.Claim(*this); }
};
Once<TheOne> TheOne::Instance;

TEST_F(LifeTest, OfWhatExistsOnceASecondDestroysItself) {
  auto first = NewObject("first")->Add<TheOne>();
  EXPECT_FALSE(NewObject("second")->Add<TheOne>());
  EXPECT_EQ(TheOne::Instance.operator->(), first.Get());
  Destroy(first->Owner());
  EXPECT_FALSE(TheOne::Instance);
  EXPECT_TRUE(NewObject("third")->Add<TheOne>());
}

TEST_F(LifeTest, TheEndOfTheProgramIsHeardByAll) {
  auto a = NewTeller("a");
  NewTeller("b");
  // What is made then is taken away again.
  a->onDestroy = [&](Teller&) { EXPECT_TRUE(FindObject("b") && NewTeller("late")); };
  engine.TheWorld().Clear();
  EXPECT_EQ(std::count(told.begin(), told.end(), "b destroy"), 1);
  EXPECT_EQ(told.back(), "late destroy");
  EXPECT_TRUE(SceneRoots().empty());
}

}  // namespace
