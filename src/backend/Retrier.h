// Repeats what failed: how often, after which waits, and for which errors.
//   Retrier({.MaxRetriesCount = 1}, IsWorthIt).ExecuteAsync<Profile>([=] { return Load(id); }, token);
#pragma once

#include "backend/Cancellation.h"
#include "framework/Async.h"

// Each wait is twice as long as the one before.
struct ProgressiveDelayRetryPolicy {
  int MaxRetriesCount = 0;
  int DelayBaselineMs = 0;
  int GetNextRetryDelayMs(int retryIndex) const {
    return int(unsigned(DelayBaselineMs) << (retryIndex & 31));
  }
};

class Retrier {
 public:
  using Test = std::function<bool(const ExceptionPtr&)>;
  Retrier(ProgressiveDelayRetryPolicy policy, Test canRetry)
      : _retryPolicy(policy), _canRetry(std::move(canRetry)) {}

  template <class T = void>
  IPromise<T> ExecuteAsync(std::function<IPromise<T>()> function, CancellationToken token) const {
    return Run(Job<T>{std::move(function), _retryPolicy, _canRetry}, std::move(token));
  }

 private:
  template <class T>
  struct Job {
    std::function<IPromise<T>()> function;
    ProgressiveDelayRetryPolicy policy;
    Test canRetry;
  };

  template <class T>
  static IPromise<T> Run(Job<T> job, CancellationToken token) {
    for (int retries = 0;; retries++) {
      try {
        co_return co_await job.function();
      } catch (...) {
        const ExceptionPtr error = ExceptionPtr::Current();
        bool again = false;  // also when the test itself fails
        Guard("a retry's test", [&] { again = retries < job.policy.MaxRetriesCount && job.canRetry(error); });
        if (!again) throw;
      }
      co_await Delay(job.policy.GetNextRetryDelayMs(retries), token);
    }
  }

  ProgressiveDelayRetryPolicy _retryPolicy;
  Test _canRetry;
};
