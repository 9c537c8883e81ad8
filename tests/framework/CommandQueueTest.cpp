#include "framework/CommandQueue.h"

#include "engine/Engine.h"
#include "engine/Scene.h"
#include "framework/spare/Commands.h"

namespace {

struct QueueTest : testing::Test {
  Engine engine{{.drawing = false}};
  std::shared_ptr<ICoroutineExecutor> executor{std::shared_ptr<void>(),
                                               &*NewObject("CoroutineExecutor")->Add<CoroutineExecutor>()};
  AsyncCommandsQueue queue{executor};
  std::string order;

  void Frames(int count) {
    while (count--) engine.Frame(0.02);
  }
  CommandPtr Say(char letter, int priority = ActionCommand::NormalPriority) {
    return std::make_shared<ActionCommand>(Callback<>(Always, [this, letter] { order += letter; }), priority);
  }
};

TEST_F(QueueTest, ByPriorityThenArrivalAllInOneCheck) {
  for (char c = 'a'; c < 'k'; c++) queue.Add(Say(c));
  queue.Add(Say('L', ActionCommand::LowPriority));
  queue.Add(Say('M', ActionCommand::MaximumPriority));
  Frames(2);
  EXPECT_EQ(order, "") << "stopped";
  queue.Start();
  EXPECT_EQ(order, "");
  Frames(1);
  EXPECT_EQ(order, "MabcdefghijL");
  queue.Stop();
  queue.Add(Say('x'));
  Frames(2);
  EXPECT_EQ(order.size(), 12u);
}

TEST_F(QueueTest, AnUrgentCommandDoesNotWaitForTheRoundToEnd) {
  queue.Add(std::make_shared<ActionCommand>(
      Callback<>(Always, [this] { queue.Add(Say('M', ActionCommand::MaximumPriority)); })));
  for (char c : {'a', 'b', 'c'}) queue.Add(Say(c));
  queue.Start();
  Frames(1);
  EXPECT_EQ(order, "Mabc");
}

Routine OneFrame() { co_await NextFrame(); }

TEST_F(QueueTest, HandlersThatThrowDoNotStopTheQueue) {
  for (int i = 0; i < 8; i++) {
    auto command = std::make_shared<GenericRoutineCommand>(OneFrame(), ActionCommand::NormalPriority);
    command->OutCame()->AddFinallyHandler(Always, [] { throw InvalidOperationException("a bad handler"); });
    queue.Add(command);
  }
  queue.Add(Say('L', ActionCommand::LowPriority));
  queue.Start();
  Frames(8);
  EXPECT_EQ(order, "L");
}

TEST_F(QueueTest, AThousandCommandsThatAddOthers) {
  queue.Start();
  int run = 0;
  std::function<void()> next = [&] {
    if (++run < 100'000) queue.Add(std::make_shared<ActionCommand>(Callback<>(Always, next)));
  };
  next();
  Frames(1);
  EXPECT_EQ(run, 100'000);
}

struct Work : Tracked {
  int running = 0;
  bool go = false;
  Routine Wait() {
    running++;
    co_await Until([this] { return go; });
    running--;
  }
  Routine Break() {
    co_await NextFrame();
    throw TimeoutException("broken");
  }
};

TEST_F(QueueTest, LongCommandsHoldTheNextOnesBack) {
  Work work;
  std::vector<CommandPtr> all;
  for (int i = 0; i < 10; i++)
    queue.Add(all.emplace_back(std::make_shared<GenericRoutineCommand>(work.Wait())));
  queue.Start();
  Frames(1);
  EXPECT_EQ(work.running, 4);
  Frames(1);
  EXPECT_EQ(work.running, 8) << "four under way still let four more begin";
  Frames(3);
  EXPECT_EQ(work.running, 8);
  EXPECT_EQ(all[0]->OutCame()->State(), PromiseState::Pending);
  work.go = true;
  Frames(4);
  EXPECT_EQ(work.running, 0);
  for (auto& command : all) EXPECT_EQ(command->OutCame()->State(), PromiseState::Resolved);
}

TEST_F(QueueTest, FailuresAreOutcomesAndTheQueueGoesOn) {
  Work work;
  auto owner = std::make_unique<Work>();
  auto throws = std::make_shared<ActionCommand>(Callback<>(Always, [] { throw TimeoutException("t"); }));
  auto breaks = std::make_shared<GenericRoutineCommand>(work.Break());
  auto orphan = std::make_shared<ActionCommand>(Callback<>(*owner, [this] { order += '!'; }));
  auto number = std::make_shared<GenericFuncCommand<int>>([] { return 7; });
  auto solved = Say('!');
  solved->OutCame()->Fail(Exception("given up"));
  owner.reset();
  for (const CommandPtr& c :
       {CommandPtr(throws), CommandPtr(breaks), CommandPtr(orphan), CommandPtr(number), solved, Say('z')})
    queue.Add(c);
  queue.Start();
  Frames(3);
  EXPECT_TRUE(throws->OutCame()->Error().As<TimeoutException>());
  EXPECT_TRUE(breaks->OutCame()->Error().As<TimeoutException>());
  EXPECT_TRUE(orphan->OutCame()->Error().As<PromiseCanceledException>());
  EXPECT_EQ(number->Result(), 7);
  EXPECT_EQ(queue.FailedElements().size(), 3u);
  EXPECT_EQ(order, "z");
}

TEST_F(QueueTest, EngineOperationsEndOneFrameAfterTheyAreDone) {
  struct Loading : AsyncOperation {
    bool done = false;
    bool IsDone() const override { return done; }
  };
  auto loading = std::make_shared<Loading>();
  auto command = std::make_shared<EngineAsyncOperationcomand>([&] { return loading; });
  queue.Add(command);
  queue.Start();
  Frames(3);
  loading->done = true;
  Frames(1);
  EXPECT_EQ(command->Result(), nullptr);
  Frames(1);
  EXPECT_EQ(command->Result(), loading);
}

}  // namespace
