// Between the threads and the frames: executor, synchronizer, task runner, the pool and its utilities.
#include <thread>

#include "engine/Engine.h"
#include "engine/Files.h"
#include "engine/Scene.h"
#include "framework/ThreadSynchronizer.h"
#include "framework/Unicode.h"
#include "framework/spare/AsyncWaiting.h"
#include "framework/spare/FileUtility.h"
#include "framework/spare/RetryStrategyTask.h"
#include "framework/spare/TaskRunner.h"

namespace {

struct ThreadsTest : testing::Test {
  Engine engine{{.drawing = false}};
  Ref<CoroutineExecutor> executor = NewObject("CoroutineExecutor")->Add<CoroutineExecutor>();
  EngineThreadSynchronizer synchronizer{*executor, EngineWaitingFunction::Yield};
  std::vector<int> done;

  void Frames(int count) {
    while (count--) engine.Frame(0.02);
  }
  auto Note(int n) {
    return [this, n] { done.push_back(n); };
  }
};

struct Counter : Tracked {
  int steps = 0;
  Routine Count() {
    while (true) {
      steps++;
      co_await NextFrame();
    }
  }
};

TEST_F(ThreadsTest, ExecutorRunsRoutinesOfPlainClassesUntilStoppedOrGone) {
  auto counter = std::make_unique<Counter>();
  auto handle = executor->Run(counter->Count());
  Frames(2);
  EXPECT_EQ(counter->steps, 3);
  executor->Stop(handle);
  Frames(2);
  EXPECT_EQ(counter->steps, 3);
  executor->Run(counter->Count());
  counter.reset();
  Frames(2);  // its routine ends with it
}

TEST_F(ThreadsTest, ThereIsOneExecutor) {
  auto second = NewObject("another");
  second->Add<CoroutineExecutor>();
  EXPECT_FALSE(second);
  EXPECT_EQ(CoroutineExecutor::Instance(), executor);
}

TEST_F(ThreadsTest, InvokedCallbacksRunInTheNextFrameInOrderWhateverOneDoes) {
  std::thread a([&] {
    for (int i = 0; i < 100; i++) executor->Invoke(Always, Note(i));
  });
  std::thread b([&] {
    for (int i = 1000; i < 1100; i++) executor->Invoke(Always, Note(i));
  });
  a.join();
  b.join();
  EXPECT_TRUE(done.empty());
  Frames(1);
  ASSERT_EQ(done.size(), 200u);
  std::vector<int> ofA;
  std::copy_if(done.begin(), done.end(), std::back_inserter(ofA), [](int n) { return n < 1000; });
  EXPECT_TRUE(std::is_sorted(ofA.begin(), ofA.end()));

  done.clear();
  executor->Invoke(Always, [this] {
    executor->Invoke(Always, Note(2));
    throw std::runtime_error("not the others' fault");
  });
  executor->Invoke(Always, Note(1));
  Frames(1);
  EXPECT_EQ(done, (std::vector{1}));
  Frames(1);
  EXPECT_EQ(done, (std::vector{1, 2})) << "and none twice";
}

TEST_F(ThreadsTest, SynchronizerKeepsActionsWhileItRests) {
  synchronizer.ExecuteOnThread(Always, Note(1));
  Frames(2);
  EXPECT_TRUE(done.empty());
  synchronizer.Start();
  synchronizer.Start();
  EXPECT_TRUE(done.empty()) << "never inside a call";
  Frames(1);
  EXPECT_EQ(done, (std::vector{1}));
  synchronizer.Pause();
  Frames(2);
  synchronizer.ExecuteOnThread(Always, Note(2));
  Frames(2);
  EXPECT_EQ(done.size(), 1u);
  synchronizer.Start();
  Frames(2);
  EXPECT_EQ(done, (std::vector{1, 2}));
  synchronizer.Stop();
  synchronizer.Pause();
  synchronizer.ExecuteOnThread(Always, Note(3));
  synchronizer.Start();
  Frames(2);
  EXPECT_EQ(done, (std::vector{1, 2, 3})) << "a pause while stopped does no harm";
}

TEST_F(ThreadsTest, AnActionMayQueueAnotherAndThrow) {
  synchronizer.Start();
  synchronizer.ExecuteOnThread(Always, [this] {
    synchronizer.ExecuteOnThread(Always, Note(2));
    throw InvalidOperationException("no");
  });
  synchronizer.ExecuteOnThread(Always, Note(1));
  Frames(1);
  EXPECT_EQ(done, (std::vector{1}));
  Frames(1);
  EXPECT_EQ(done, (std::vector{1, 2}));
}

TEST_F(ThreadsTest, EveryKindOfWaitLooksOnceARound) {
  for (auto kind : {EngineWaitingFunction::EndOfFrame, EngineWaitingFunction::PhysicUpdate}) {
    EngineThreadSynchronizer other(*executor, kind);
    other.Start();
    other.ExecuteOnThread(Always, Note(int(kind)));
    Frames(2);
    EXPECT_EQ(done.back(), int(kind));
  }
}

TEST_F(ThreadsTest, OutcomesReachTheMainThread) {
  synchronizer.Start();
  auto home = std::this_thread::get_id();
  std::thread::id heardOn;
  auto source = NewPromise<int>();
  auto mirror = synchronizer.GetOnThread(source);
  mirror->Then(Always, [&](int) { heardOn = std::this_thread::get_id(); });
  std::thread([&] { source->Resolve(5); }).join();
  EXPECT_EQ(mirror->State(), PromiseState::Pending);
  Frames(1);
  EXPECT_EQ(mirror->Value(), 5);
  EXPECT_EQ(heardOn, home);

  auto failing = NewPromise<>();
  auto failed = synchronizer.GetOnTrhead(failing);
  failing->Fail(TimeoutException("late"));
  EXPECT_EQ(failed->State(), PromiseState::Pending) << "not at once, even when settled here";
  Frames(1);
  EXPECT_EQ(failed->Error(), failing->Error());
}

TEST_F(ThreadsTest, TaskRunnerRunsLaterOnTheMainThread) {
  TaskRunner runner(std::shared_ptr<ICoroutineExecutor>(std::shared_ptr<void>(), &*executor));
  Counter me;
  auto inner = NewPromise<std::string>();
  auto simple = runner.Run(me, Note(1));
  auto text = runner.Run<std::string>(me, [&] { return inner; });
  auto broken = runner.Run(me, [] { throw TimeoutException("t"); });
  EXPECT_TRUE(done.empty());
  Frames(1);
  EXPECT_EQ(done, (std::vector{1}));
  EXPECT_EQ(simple->State(), PromiseState::Resolved);
  EXPECT_TRUE(broken->Error().As<TimeoutException>());
  EXPECT_EQ(text->State(), PromiseState::Pending);
  inner->Resolve("inner");
  EXPECT_EQ(text->Value(), "inner");
}

// ---- The pool

TEST_F(ThreadsTest, BlockedTasksDontHoldOthersUp) {
  auto gate = NewPromise<>();
  std::vector<IPromise<int>> blocked;
  for (int i = 0; i < 10; i++) blocked.push_back(TaskPool::Run([gate, i] { return Await(gate), i; }));
  EXPECT_EQ(Await(TaskPool::Run([] { return std::string("free"); })), "free");
  gate->Resolve();
  for (int i = 0; i < 10; i++) EXPECT_EQ(Await(blocked[std::size_t(i)]), i);
  EXPECT_THROW(Await(TaskPool::Run([]() -> int { throw std::out_of_range("far"); })), std::out_of_range);
}

TEST_F(ThreadsTest, WaitsForConditions) {
  std::atomic<int> looks{0};
  EXPECT_EQ(AsyncWaiting::Until([&] { return ++looks == 1; }, 1)->State(), PromiseState::Resolved);
  EXPECT_EQ(looks, 1) << "the first look is at once";
  EXPECT_EQ(AsyncWaiting::While([&] { return ++looks < 4; }, 1)->State(), PromiseState::Resolved);
  EXPECT_EQ(looks, 4);
  EXPECT_EQ(AsyncWaiting::Until([]() -> bool { throw Exception("x"); }, 1)->Error()->Message(), "x");

  auto never = AsyncWaiting::Until([&] { return ++looks, false; }, 1, 20);
  EXPECT_THROW(Await(never), TimeoutException);
  std::this_thread::sleep_for(std::chrono::milliseconds(5));
  int after = looks;
  std::this_thread::sleep_for(std::chrono::milliseconds(20));
  EXPECT_EQ(looks, after) << "nobody asks any more";
  EXPECT_NO_THROW(Await(AsyncWaiting::While([&] { return ++looks < after + 5; }, 1, 5000)));
}

TEST_F(ThreadsTest, RetriesUntilSuccessOrTheLastAttempt) {
  auto calls = std::make_shared<std::atomic<int>>(0);
  auto operation = [calls](int good) {
    return [calls, good]() -> IPromise<int> {
      int n = ++*calls;
      if (n == 1) throw Exception("thrown");
      if (n < good) return Promise<int>::Failed(Exception("attempt " + std::to_string(n)));
      return Promise<int>::Resolved(n);
    };
  };
  EXPECT_EQ(Await(RetryStrategyTask<int>(5, operation(3), {1, 2}).ExecuteWithRetry()), 3);
  *calls = 0;
  auto failed = RetryStrategyTask<int>(3, operation(9), {1}).ExecuteWithRetry();
  EXPECT_THROW(Await(failed), Exception);
  EXPECT_EQ(failed->Error()->Message(), "attempt 3");
  EXPECT_EQ(*calls, 3);
}

TEST(RetryCount, WaitsByAttemptsMade) {
  struct Case {
    std::vector<int> table, waits;
  };
  for (auto& c : {Case{RetryCount::DefaultDelayPerAttemptInMilliSeconds,
                       {1000, 1500, 2000, 2500, 3000, 3500, 6000, 6000, 6000}},
                  Case{{100, 200}, {200, 200, 200}}}) {
    RetryCount count(100, c.table);
    for (int wait : c.waits) {
      count.CountAttempt();
      EXPECT_EQ(count.CreateDelayForException(Exception("x")).count(), wait);
    }
  }
  EXPECT_THROW(RetryCount(3, {}).GetNextRetryWaitingTime(), InvalidOperationException);
}

TEST_F(ThreadsTest, TextFilesHoldUtf16) {
  std::string file = Files::DataFolder() + "/notes.txt";
  std::string long_ =
      std::string(2047, 'a') + "\xF0\x9F\x8D\x80";  // its two units lie on both sides of 4096 bytes
  Await(FileUtility::WriteTextAsync(file, "\xC3\xA9"));
  Await(FileUtility::WriteTextAsync(file, long_));
  EXPECT_EQ(Files::Read(file)->size(), 2u * (1 + 2047 + 2));
  EXPECT_EQ(Files::Read(file)->substr(0, 4), std::string("\xE9\0a\0", 4));
  EXPECT_EQ(Await(FileUtility::ReadTextAsync(file)), "\xC3\xA9" + long_);
  EXPECT_THROW(Await(FileUtility::ReadTextAsync(file + ".missing")), FileException);
  Files::Write(file, "");
  EXPECT_EQ(Await(FileUtility::ReadTextAsync(file)), "");
}

TEST(Unicode, WhatIsNoTextIsMarked) {
  for (std::string bad : {"\xFF", "\xC0\x80", "\xED\xA0\x80", "\xE2\x82", "\xF5\x80\x80\x80"})
    EXPECT_EQ(ToUtf16(bad)[0], 0xFFFD) << bad;
  EXPECT_EQ(ToUtf8(std::u16string{0xD800, 'a'}),
            "\xEF\xBF\xBD"
            "a");
}

}  // namespace
