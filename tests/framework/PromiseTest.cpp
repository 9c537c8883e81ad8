/*
 * Checks the life of a single promise: it is made pending, gathers handlers that belong to an
 * owner, and is settled once with a value or an exception, which then runs them. Further tests
 * follow values and failures through derived promises, from other threads and into routines that
 * wait for them. The watchers are shared by all promises, so tests that listen there take their
 * listener off again. The last test covers the exception holder on which failures rely.
 */
#include "framework/Promise.h"

#include <thread>

#include "engine/Engine.h"
#include "engine/Scene.h"

namespace {

using Story = std::vector<std::string>;

// Serves as the owner of the handlers and as the record of what they heard, so one comparison of
// heard checks both which handlers ran and in what order.
struct Listener : Tracked {
  Story heard;
  void OnNumber(int number) { heard.push_back("number " + std::to_string(number)); }
  void OnFailure(const Exception& e) { heard.push_back(e.TypeName() + " " + e.Message()); }
  int Double(int number) { return 2 * number; }
};

TEST(Promise, HandlersRunInOrderAndLateOnesAtOnce) {
  Listener me;
  auto promise = NewPromise<int>();
  promise->Finally(me, [&] { me.heard.push_back("finally"); })
      ->Then(me, &Listener::OnNumber)
      ->Then(me,
             [&](const int& n) {
               me.heard.push_back("then " + std::to_string(n));
               promise->Then(me, [&] { me.heard.push_back("inside"); });  // settled already
             })
      ->Catch(me, &Listener::OnFailure);
  promise->Resolve(7);
  // Finally was registered first but comes last. The handler added from within a handler runs on
  // the spot, because the promise already counts as settled, so "inside" precedes "finally".
  EXPECT_EQ(me.heard, (Story{"number 7", "then 7", "inside", "finally"}));
  promise->Then(me, &Listener::OnNumber)->Finally(me, [&] { me.heard.push_back("late"); });
  // Four entries from before, plus "number 7" and "late", both added at once by the late handlers.
  EXPECT_EQ(me.heard.size(), 6u);
  EXPECT_EQ(me.heard.back(), "late");
  EXPECT_THROW(promise->Resolve(8), InvalidOperationException);
  EXPECT_THROW(promise->Fail(Exception("x")), InvalidOperationException);
  // The refused second settlement must leave the first value in place.
  EXPECT_EQ(promise->Value(), 7);
}

TEST(Promise, FailureGoesToHandlersOfItsTypeThenFinally) {
  Listener me;
  auto promise = NewPromise<>();
  promise->Then(me, [&] { me.heard.push_back("never"); })
      ->Catch(me, &Listener::OnFailure)
      ->Catch<ArgumentException>(me, [&](const ArgumentException& e) { me.heard.push_back(e.parameter); })
      ->Catch<TimeoutException>(me, &Listener::OnFailure)
      ->Finally(me, [&] { me.heard.push_back("finally"); });
  // An ArgumentNullException is also an ArgumentException and an Exception, so two of the three
  // Catch handlers match and run in the order they were added. The one for TimeoutException is
  // passed over, and so is Then.
  promise->Fail(ArgumentNullException("sender"));
  EXPECT_EQ(me.heard, (Story{"ArgumentNullException sender is missing", "sender", "finally"}));
  promise->Catch<TimeoutException>(me, &Listener::OnFailure);
  EXPECT_EQ(me.heard.size(), 3u) << "a late handler of another type";
  promise->Catch<ArgumentNullException>(me, &Listener::OnFailure);
  EXPECT_EQ(me.heard.size(), 4u);
}

TEST(Promise, HandlersEndWithTheirOwner) {
  auto owner = std::make_unique<Listener>();
  auto promise = NewPromise<int>();
  // The lambda keeps a bare pointer to the owner. Were it still run after owner.reset(), it would
  // touch a dead object, so the promise has to drop the handler together with its owner.
  promise->Then(*owner, &Listener::OnNumber)->Finally(*owner, [o = owner.get()] { o->heard.clear(); });
  auto doubled = promise->Then<int>(*owner, &Listener::Double);
  owner.reset();
  promise->Resolve(1);
  // The source did resolve, but the function that should map its value went with the owner. The
  // derived promise therefore fails as canceled instead of staying pending.
  EXPECT_TRUE(doubled->Error().As<PromiseCanceledException>())
      << "nobody waits for ever for one that is gone";
}

TEST(Promise, MappingAndContinuationPassValuesFailuresAndCancelRequests) {
  Listener me;
  auto source = NewPromise<int>();
  auto inner = NewPromise<std::string>();
  auto doubled = source->Then<int>(me, &Listener::Double);
  // The handler returns a promise of its own, and next takes its outcome from that one. It
  // therefore stays pending after source has resolved, until inner is settled.
  auto next = doubled->ContinueWith(me, [&](int n) {
    me.heard.push_back("ask for " + std::to_string(n));
    return inner;
  });
  source->CancelRequested.Add(me, [&] { me.heard.push_back("cancel"); });
  // The request travels back from next through doubled to source, which is still pending. It
  // settles nothing by itself: source can resolve normally afterwards.
  next->RequestCancel();
  source->Resolve(2);
  next->RequestCancel();  // the source is settled: nobody to tell
  EXPECT_EQ(next->State(), PromiseState::Pending);
  inner->Resolve("four");
  EXPECT_EQ(next->Value(), "four");
  EXPECT_EQ(me.heard, (Story{"cancel", "ask for 4"}));

  auto failing = NewPromise<>();
  // The mapping function is skipped on failure, and the error goes on to the derived promise
  // without being copied.
  auto after = failing->Then<int>(me, [] { return 1; });
  TimeoutException late("late");
  failing->Fail(late);
  EXPECT_EQ(after->Error(), failing->Error()) << "the same object";
}

TEST(Promise, WhatAHandlerThrowsLeavesTheSettlingCall) {
  Listener me;
  auto promise = NewPromise<int>();
  promise->Catch(me, [](const Exception&) { throw InvalidOperationException("in the handler"); })
      ->Finally(me, [&] { me.heard.push_back("finally"); });
  // The state is set before the handlers run, so the promise is Failed although Fail itself
  // throws. The exception also cuts the round short, which is why Finally is not heard.
  EXPECT_THROW(promise->Fail(Exception("first")), InvalidOperationException);
  EXPECT_EQ(promise->State(), PromiseState::Failed);
  EXPECT_TRUE(me.heard.empty());
}

TEST(Promise, DoneMakesAnUntakenFailureUncaught) {
  Listener me;
  auto taken = NewPromise<int>();
  taken->Catch(me, &Listener::OnFailure);
  // Done closes the chain: from here on a failure without a Catch handler counts as uncaught. This
  // one has a handler, so Fail returns normally.
  taken->Done();
  EXPECT_NO_THROW(taken->Fail(TimeoutException("t")));

  auto alone = NewPromise<int>();
  alone->Done(me, &Listener::OnNumber);
  EXPECT_THROW(alone->Fail(TimeoutException("t")), TimeoutException) << "with its own type";
  // The promise has failed already, so Done itself throws instead of a later Fail.
  EXPECT_THROW(alone->Done(), TimeoutException);

  // With a listener here, an uncaught failure is reported to it and no longer thrown out of Fail,
  // so the call below needs no guard.
  PromiseBase::Watchers().UncaughtExceptionThrown.Add(
      me, [&](PromiseBase& p, const ExceptionPtr& e) { me.heard.push_back(p.Name + ": " + e->Message()); });
  auto watched = NewPromise<>("login");
  watched->Done();
  watched->Fail(Exception("lost"));
  EXPECT_EQ(me.heard.back(), "login: lost");
  PromiseBase::Watchers().UncaughtExceptionThrown.RemoveOwner(me);
}

TEST(Promise, ProgressWhilePending) {
  Listener me;
  float seen = 0;
  auto promise = NewPromise<>();
  promise->Progress(me, [&](float p) { seen = p; });
  promise->SetProgress(0.5f);
  EXPECT_EQ(seen, 0.5f);
  EXPECT_EQ(promise->GetProgress(), 0.5f);
  promise->Resolve();
  // A plain try block is used because the message is checked as well, including the name of the
  // state.
  try {
    promise->SetProgress(1);
    FAIL();
  } catch (const PromiseException& e) {
    EXPECT_EQ(e.Message(), "Failed to set progress, invalid promise state Resolved");
  }
}

TEST(Promise, TransitionsAreAnnounced) {
  Listener me;
  std::vector<TransistionState> seen;
  // The listener has to be in place before the promise is made, since Initialized is announced on
  // creation. Both Resolved steps come even though this promise has no callbacks.
  PromiseBase::Watchers().PromiseStateChanged.Add(
      me, [&](PromiseBase&, TransistionState t) { seen.push_back(t); });
  NewPromise<int>()->Resolve(1);
  PromiseBase::Watchers().PromiseStateChanged.RemoveOwner(me);
  using enum TransistionState;
  EXPECT_EQ(seen, (std::vector{Initialized, ResolvedBeforeCallbacks, ResolvedAfterCallbacks}));
}

TEST(Promise, HandlerMayDropTheLastReference) {
  Listener me;
  auto promise = NewPromise<std::shared_ptr<int>>();
  // Watches the value without owning it. Once resolved, the promise holds the value, so this
  // expires only when the promise itself is gone.
  std::weak_ptr<int> value;
  {
    auto v = std::make_shared<int>(1);
    value = v;
    // The second handler empties the variable promise while Resolve is still running, so the call
    // goes through a plain pointer. The copy captured by the first handler keeps the object alive
    // meanwhile.
    auto raw = promise.get();
    promise->Then(me, [&, promise] { (void)promise; });  // a circle until it is settled
    promise->Then(me, [&] { promise.reset(); });
    raw->Resolve(std::move(v));
  }
  EXPECT_TRUE(value.expired()) << "nothing keeps the promise";
}

TEST(Promise, NoHandlerIsLostWhenAnotherThreadSettles) {
  Listener me;
  for (int round = 0; round < 300; round++) {
    auto promise = NewPromise<int>();
    // Atomic because a handler runs on the settling thread if it was added in time, and otherwise
    // on this one. Either way it must run exactly once, hence five of each.
    std::atomic<int> heard{0}, final{0};
    std::thread settler([&] { promise->Resolve(round); });
    for (int i = 0; i < 5; i++) promise->Then(me, [&](int) { heard++; })->Finally(me, [&] { final++; });
    // The join comes before the checks so that no handler is still running, and so that a failed
    // ASSERT cannot leave the function with a joinable thread, which would end the program.
    settler.join();
    ASSERT_EQ(heard, 5);
    ASSERT_EQ(final, 5);
  }
}

struct Waiter final : Component {
  Story story;
  // The promises are taken by value, so the coroutine keeps its own copies while it is suspended.
  // A failed promise throws from co_await with its own type, which lets an ordinary catch handle
  // it.
  Routine Wait(IPromise<int> number, IPromise<> failing) {
    int n = co_await number;
    story.push_back("got " + std::to_string(n));
    try {
      co_await failing;
    } catch (const TimeoutException& e) {
      story.push_back(e.Message());
    }
  }
};

TEST(Promise, RoutinesWaitForIt) {
  Engine engine{{.drawing = false}};
  auto waiter = NewObject("waiter")->Add<Waiter>();
  auto number = NewPromise<int>();
  auto failing = NewPromise<>();
  waiter->StartRoutine(waiter->Wait(number, failing));
  engine.Frame(0.02);
  // After the join the number is certainly settled, so the empty story shows that the routine does
  // not go on in the settling thread. It continues in the next frame.
  std::thread([&] { number->Resolve(3); }).join();
  EXPECT_TRUE(waiter->story.empty());
  engine.Frame(0.02);
  EXPECT_EQ(waiter->story, (Story{"got 3"}));
  failing->Fail(TimeoutException("late"));
  engine.Frame(0.02);
  EXPECT_EQ(waiter->story.back(), "late");
}

TEST(Exception, KeepsItsTypeAndIdentityOnEveryWay) {
  ExceptionPtr held = ArgumentNullException("sender");
  try {
    held.Throw();
  } catch (const Exception& e) {
    EXPECT_EQ(ExceptionPtr(e), held) << "thrown and caught by its base, still the same object";
  }
  ExceptionPtr kept;
  try {
    throw TimeoutException("t");
  } catch (const Exception& e) {
    // The holder is filled from a reference to the base class, yet it keeps the full type and
    // outlives the catch block.
    kept = e;
  }
  EXPECT_TRUE(kept.As<TimeoutException>());
  EXPECT_THROW(kept.Throw(), TimeoutException);
  try {
    throw std::out_of_range("far");
  } catch (...) {
    // Called within the handler, while there is a current exception. A standard exception does not
    // derive from Exception, but it can still be described and thrown again as its own type.
    kept = ExceptionPtr::Current();
  }
  EXPECT_EQ(kept->ToString(), "out_of_range: far");
  EXPECT_THROW(kept.Throw(), std::out_of_range);
}

}  // namespace
