// Who hears what, and when: the hub and the sticky triggers.
#include "framework/EventTrigger.h"
#include "framework/MessageHub.h"

#include <thread>

namespace {

using Story = std::vector<std::string>;

struct MatchMade : MessageBase {
  MatchMade(Ref<Tracked> sender, int bricks) : MessageBase(sender), bricks(bricks) {}
  int bricks;
};
struct BigMatchMade final : MatchMade {
  using MatchMade::MatchMade;
};

struct Panel : Tracked {
  Panel(Story& heard, std::string name) : heard(heard), name(std::move(name)) {}
  Story& heard;
  std::string name;
  void OnMatch(const MatchMade& m) { heard.push_back(name + " " + std::to_string(m.bricks)); }
  void OnAny() { heard.push_back(name); }
  void OnText(const std::string& text) { heard.push_back(name + " " + text); }
};

struct HubTest : testing::Test {
  Story heard;
  MessageHub hub;
  Panel a{heard, "a"}, b{heard, "b"}, c{heard, "c"};
};

TEST_F(HubTest, DeliversByTheClassNamedInTheOrderOfSubscription) {
  hub.Subscribe<MatchMade>(b, &Panel::OnMatch);
  auto mine = hub.Subscribe<MatchMade>(a, &Panel::OnMatch);
  hub.Subscribe<MatchMade>(a, &Panel::OnAny);
  hub.Subscribe<BigMatchMade>(c, &Panel::OnAny);
  hub.SendMessage(MatchMade(a, 3));
  EXPECT_EQ(heard, (Story{"b 3", "a 3", "a"}));
  hub.Unsubscribe(mine);
  hub.Unsubscribe(mine);
  hub.SendMessage(MatchMade(a, 4));
  EXPECT_EQ(heard, (Story{"b 3", "a 3", "a", "b 4", "a"}));
  heard.clear();
  hub.UnsubscribeAll(a);
  hub.SendMessage(BigMatchMade(a, 5));
  EXPECT_EQ(heard, Story{"c"});
}

TEST_F(HubTest, SubscriptionsMayChangeDuringDelivery) {
  auto last = std::make_unique<Panel>(heard, "gone");
  hub.Subscribe<MatchMade>(a, [&] {
    heard.push_back("first");
    last.reset();
    hub.Subscribe<MatchMade>(c, &Panel::OnAny);
    hub.UnsubscribeAll(a);
  });
  hub.Subscribe<MatchMade>(*last, &Panel::OnAny);
  hub.Subscribe<MatchMade>(b, &Panel::OnAny);
  hub.SendMessage(MatchMade(b, 1));
  EXPECT_EQ(heard, (Story{"first", "b"})) << "those who were there at the start and still are";
  heard.clear();
  hub.SendMessage(MatchMade(b, 1));
  EXPECT_EQ(heard, (Story{"b", "c"}));
}

TEST_F(HubTest, WhatASubscriberThrowsReachesTheSender) {
  hub.Subscribe<MatchMade>(a, [] { throw InvalidOperationException("no"); });
  hub.Subscribe<MatchMade>(b, &Panel::OnAny);
  EXPECT_THROW(hub.SendMessage(MatchMade(a, 1)), InvalidOperationException);
  EXPECT_TRUE(heard.empty());
}

TEST_F(HubTest, AMessageNeedsASenderAndForgetsItWhenGone) {
  EXPECT_THROW(MatchMade(nullptr, 1), ArgumentNullException);
  auto sender = std::make_unique<Panel>(heard, "s");
  MatchMade message(*sender, 1);
  EXPECT_EQ(message.Sender().As<Panel>()->name, "s");
  sender.reset();
  EXPECT_FALSE(message.Sender());
}

struct TriggerTest : HubTest {
  EventTrigger<std::string> trigger;
};

TEST_F(TriggerTest, CallsNewestFirstAndLateOnesAtOnce) {
  for (auto* p : {&a, &b, &b, &c}) trigger.OnEvent.Add(*p, &Panel::OnText);
  trigger.Dispatch("x");
  EXPECT_EQ(heard, (Story{"c x", "b x", "a x"}));
  heard.clear();
  trigger.OnEvent.Add(b, &Panel::OnText);  // there already
  EXPECT_TRUE(heard.empty());
  trigger.OnEvent.Remove(b, &Panel::OnText);
  trigger.OnEvent.Add(b, &Panel::OnText);
  EXPECT_EQ(heard, Story{"b x"});
}

TEST_F(TriggerTest, RemembersOnlyWhatAllHaveHeard) {
  trigger.OnEvent.Add(a, &Panel::OnText);
  trigger.Dispatch("old");
  trigger.OnEvent.Add(b, [&](const std::string& text) {
    if (text == "new") {
      trigger.OnEvent.Add(c, &Panel::OnText);  // from inside: hears the one before
      throw InvalidOperationException("no");
    }
  });
  heard.clear();
  EXPECT_THROW(trigger.Dispatch("new"), InvalidOperationException);
  EXPECT_EQ(heard, Story{"c old"}) << "a was added before the one that threw";
  trigger.OnEvent.RemoveOwner(b);
  Panel late(heard, "late");
  trigger.OnEvent.Add(late, &Panel::OnText);
  EXPECT_EQ(heard.back(), "late old");
}

TEST_F(TriggerTest, AListenerMayLeaveWhileItIsCalled) {
  EventTrigger<> ready;
  ready.OnEvent.Add(a, [&] {
    heard.push_back("ready");
    ready.OnEvent.RemoveOwner(a);
  });
  ready.Dispatch();
  ready.Dispatch();
  EXPECT_EQ(heard, Story{"ready"});
}

TEST_F(TriggerTest, FailuresAreNotSticky) {
  trigger.Fail(TimeoutException("t"));
  trigger.OnFail.Add(a, [&](const Exception& e) { heard.push_back(e.Message()); });
  EXPECT_TRUE(heard.empty());
  trigger.Fail(TimeoutException("u"));
  EXPECT_EQ(heard, Story{"u"});
}

TEST_F(TriggerTest, EveryThreadHearsExactlyOnce) {
  for (int round = 0; round < 200; round++) {
    EventTrigger<int> number;
    std::atomic<int> calls{0};
    std::thread other([&] { number.Dispatch(1); });
    number.OnEvent.Add(a, [&](int) { calls++; });
    other.join();
    ASSERT_EQ(calls, 1);
  }
}

}  // namespace

TEST(EventTrigger, ALateListenerThatDispatchesKeepsItsArgument) {
  EventTrigger<std::string> trigger;
  trigger.Dispatch("first");
  std::string heard;
  trigger.OnEvent.Add(Always, [&](const std::string& word) {
    if (word == "first") trigger.Dispatch("second");
    heard += word + " ";
  });
  EXPECT_EQ(heard, "second first ");
}
