// Starts work on the main thread in a later frame, from any thread, and tells when it has ended.
//   _runner->Run(*this, &LoginService::Restore);
//   auto id = _runner->Run<std::string>(*this, [this] { return AskForId(); });     // it gives a promise
#pragma once

#include "framework/CoroutineExecutor.h"
#include "framework/Promise.h"

class TaskRunner {
 public:
  explicit TaskRunner(std::shared_ptr<ICoroutineExecutor> mainThread) : _factory(std::move(mainThread)) {}

  template <class O, class F>
  IPromise<> Run(O& owner, F action) {
    return Run<void>(owner, [callback = Callback<>(owner, std::move(action))] {
      callback();
      return Promise<>::Resolved();
    });
  }
  // function: gives the promise whose outcome this one takes.
  template <class T, class O, class F>
  IPromise<T> Run(O& owner, F function) {
    auto started = NewPromise<>();
    auto ended = started->ContinueWith(owner, std::move(function));
    _factory->Invoke(Always, [started, ended] {
      try {
        started->Resolve();
      } catch (...) {
        if (ended->State() != PromiseState::Pending) throw;
        ended->Fail(ExceptionPtr::Current());
      }
    });
    return ended;
  }

 private:
  std::shared_ptr<ICoroutineExecutor> _factory;
};
