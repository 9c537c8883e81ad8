#include "framework/spare/AsyncWaiting.h"

#include "framework/TaskPool.h"

namespace {

using Milliseconds = TaskPool::Milliseconds;

struct Polling {
  AsyncWaiting::Condition condition;
  bool expected;
  Milliseconds frequency;
  IPromise<> promise = NewPromise<>();
  std::atomic<bool> settled{false};

  // Whether the caller is the one to settle the promise.
  bool Settle() { return !settled.exchange(true); }
};

void Look(std::shared_ptr<Polling> polling) {
  if (polling->settled) return;
  ExceptionPtr error;
  bool met = false;
  try {
    met = polling->condition() == polling->expected;
  } catch (...) {
    error = ExceptionPtr::Current();
  }
  if (!met && !error) return TaskPool::Post([polling] { Look(polling); }, polling->frequency);
  if (!polling->Settle()) return;
  if (error)
    polling->promise->Fail(error);
  else
    polling->promise->Resolve();
}

std::shared_ptr<Polling> Start(AsyncWaiting::Condition condition, bool expected, int frequency) {
  auto polling =
      std::make_shared<Polling>(std::move(condition), expected, Milliseconds(std::max(frequency, 1)));
  TaskPool::Post([polling] { Look(polling); });
  return polling;
}

IPromise<> Blocking(AsyncWaiting::Condition condition, bool expected, int frequency) {
  auto promise = Start(std::move(condition), expected, frequency)->promise;
  try {
    WaitFor(promise);
  } catch (...) {
    // The promise tells.
  }
  return promise;
}

IPromise<> Limited(AsyncWaiting::Condition condition, bool expected, int frequency, int timeout) {
  auto polling = Start(std::move(condition), expected, frequency);
  TaskPool::Post(
      [polling] {
        if (polling->Settle()) polling->promise->Fail(TimeoutException("the condition was not met in time"));
      },
      Milliseconds(timeout));
  return polling->promise;
}

}  // namespace

IPromise<> AsyncWaiting::AwaitTask(Condition condition, bool expectedResult, int frequency) {
  return Start(std::move(condition), expectedResult, frequency)->promise;
}
IPromise<> AsyncWaiting::While(Condition condition, int frequency) {
  return Blocking(std::move(condition), false, frequency);
}
IPromise<> AsyncWaiting::Until(Condition condition, int frequency) {
  return Blocking(std::move(condition), true, frequency);
}
IPromise<> AsyncWaiting::While(Condition condition, int frequency, int timeout) {
  return Limited(std::move(condition), false, frequency, timeout);
}
IPromise<> AsyncWaiting::Until(Condition condition, int frequency, int timeout) {
  return Limited(std::move(condition), true, frequency, timeout);
}
