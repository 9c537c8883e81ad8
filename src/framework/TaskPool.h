// Work off the main thread. Tasks may block; there are always threads for the next ones.
//   IPromise<Picture> picture = TaskPool::Run([bytes] { return Picture::Decode(bytes); });
// The promise settles on the task's thread: hand it to the ThreadSynchronizer, or co_await it in a routine,
// to go on in the game. In a task, Await(promise) blocks until it is settled.
#pragma once

#include <chrono>
#include <functional>

#include "framework/Promise.h"

namespace TaskPool {
using Milliseconds = std::chrono::milliseconds;

void Post(std::function<void()> task, Milliseconds delay = {});  // what it throws is logged
// Before the game's last parts go: what has not begun is dropped, what runs gets that long to end.
void Stop(Milliseconds patience);

template <class F>
auto Run(F function) {
  using T = std::invoke_result_t<F&>;
  auto promise = NewPromise<T>();
  Post([promise, function = std::move(function)]() mutable {
    ExceptionPtr error;
    try {
      if constexpr (std::is_void_v<T>) {
        function();
        return promise->Resolve();
      } else {
        return promise->Resolve(function());
      }
    } catch (...) {
      error = ExceptionPtr::Current();
    }
    if (promise->State() != PromiseState::Pending) error.Throw();  // a handler threw, not the task
    promise->Fail(error);
  });
  return promise;
}
}  // namespace TaskPool

// Blocks this thread, which must not be the game's main one, until the promise is settled. Throws its
// failure.
void WaitFor(const IPromiseBase& promise);
template <class T>
T Await(const IPromise<T>& promise) {
  WaitFor(promise);
  if constexpr (!std::is_void_v<T>) return promise->Value();
}
