// How calls to the backend wait, and how they are told to give up. Everything here goes by the engine's real
// time, so a test steps it. Any thread may begin a wait; all end on the main thread, at the start of a frame.
//   const CancellationToken limit = CancellationToken::After(10000);
//   co_await Delay(500, limit);                      // in a function that returns a promise
#pragma once

#include <functional>
#include <memory>

#include "framework/Promise.h"

struct OperationCanceledException : Exception {
  explicit OperationCanceledException(std::string message = "The operation was canceled.")
      : Exception(std::move(message)) {}
};

// Copies share their state. One made without arguments is never cancelled.
class CancellationToken {
 public:
  CancellationToken() = default;
  static CancellationToken New();                                                 // cancelled by Cancel
  static CancellationToken After(int milliseconds, CancellationToken also = {});  // or when the time is up

  void Cancel() const;
  bool IsCancellationRequested() const;
  void ThrowIfCancellationRequested() const;

 private:
  struct State;
  std::shared_ptr<State> state;
};

// Both fail with OperationCanceledException when the token is cancelled first.
IPromise<> Delay(int milliseconds, CancellationToken token = {});            // below 1: no wait
IPromise<> When(std::function<bool()> ready, CancellationToken token = {});  // asked once a frame
IPromise<> OnMainThread();                                                   // at once when this is it

// The outcome of a task that goes on for others; the token ends only this wait. Main thread.
template <class T>
IPromise<T> UnlessCanceled(const IPromise<T>& task, CancellationToken token) {
  if (task->State() != PromiseState::Pending) return task;
  const auto first = NewPromise<>();
  const auto settled = [first] { return first->State() != PromiseState::Pending; };
  // Not kept by the task: who waits may keep that, and would stay for ever when no answer comes.
  task->Finally(Always, [weak = std::weak_ptr(first)] {
    if (const auto first = weak.lock(); first && first->State() == PromiseState::Pending) first->Resolve();
  });
  When(settled, std::move(token))->Catch(Always, [=](const ExceptionPtr& canceled) {
    first->Fail(canceled);
  });
  return first->ContinueWith(Always, [weak = std::weak_ptr(task)] { return weak.lock(); });
}
