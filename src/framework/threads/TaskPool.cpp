#include "framework/TaskPool.h"

#include <condition_variable>
#include <thread>

namespace {

using Clock = std::chrono::steady_clock;

class Pool {
 public:
  void Post(std::function<void()> task, TaskPool::Milliseconds delay) {
    std::lock_guard guard(lock);
    if (stopping) return;
    tasks.emplace(Clock::now() + delay, std::move(task));
    NextPlease();
  }

  void Stop(TaskPool::Milliseconds patience) {
    std::unique_lock guard(lock);
    stopping = true;
    auto dropped = std::exchange(tasks, {});
    wake.notify_all();
    ended.wait_for(guard, patience, [this] { return threads == 0; });
    stopping = false;
    guard.unlock();
  }

 private:
  // Some thread must be free for the next task, for the others may block for long.
  void NextPlease() {
    if (idle > 0 || threads >= Most) return wake.notify_one();
    threads++;
    std::thread([this] { Work(); }).detach();
  }

  void Work() {
    std::unique_lock guard(lock);
    while (!stopping) {
      if (tasks.empty()) {
        idle++;
        auto woken = wake.wait_for(guard, std::chrono::seconds(10));
        idle--;
        if (woken == std::cv_status::timeout && tasks.empty()) break;
        continue;
      }
      auto first = tasks.begin();
      if (first->first > Clock::now()) {
        auto when = first->first;
        idle++;
        wake.wait_until(guard, when);
        idle--;
        continue;
      }
      auto task = std::move(first->second);
      tasks.erase(first);
      if (!tasks.empty()) NextPlease();
      guard.unlock();
      Guard("a task", [&] { task(); });
      task = nullptr;
      guard.lock();
    }
    threads--;
    ended.notify_all();
  }

  static constexpr std::size_t Most = 64;
  std::mutex lock;
  std::condition_variable wake, ended;
  std::multimap<Clock::time_point, std::function<void()>> tasks;  // by when they are due, then as they came
  std::size_t threads = 0, idle = 0;
  bool stopping = false;
};

Pool& ThePool() {
  static Pool& pool = *new Pool;  // its threads may outlive every static object
  return pool;
}

}  // namespace

void TaskPool::Post(std::function<void()> task, Milliseconds delay) {
  ThePool().Post(std::move(task), delay);
}
void TaskPool::Stop(Milliseconds patience) { ThePool().Stop(patience); }

void WaitFor(const IPromiseBase& promise) {
  struct Gate {
    std::mutex lock;
    std::condition_variable opened;
    bool open = false;
  };
  auto gate = std::make_shared<Gate>();
  promise->WhenSettled(Always, [gate] {
    std::lock_guard guard(gate->lock);
    gate->open = true;
    gate->opened.notify_all();
  });
  std::unique_lock guard(gate->lock);
  gate->opened.wait(guard, [&] { return gate->open; });
  if (promise->State() == PromiseState::Failed) promise->Error().Throw();
}
