// Runs an operation again after a failure, with growing waits between the attempts.
//   auto answer = RetryStrategyTask<std::string>(3, [this] { return Ask(); }).ExecuteWithRetry();
#pragma once

#include "framework/HybridDebug.h"
#include "framework/TaskPool.h"

template <class T>
class IRetryStrategyTask {
 public:
  virtual ~IRetryStrategyTask() = default;
  // The first success, or the last attempt's failure. One run at a time.
  virtual IPromise<T> ExecuteWithRetry() = 0;
};

// The attempts made, and how long to wait after each (milliseconds).
class RetryCount {
 public:
  RetryCount(unsigned times, std::vector<int> delays)
      : _maxNumberOfRetry(times), _delays(std::move(delays)) {}
  void Begin() { _currentRetryCount = 0; }
  void CountAttempt() { _currentRetryCount++; }
  bool WasLast() const { return _currentRetryCount >= _maxNumberOfRetry; }
  int GetNextRetryWaitingTime() const;  // throws InvalidOperationException for an empty table
  TaskPool::Milliseconds CreateDelayForException(const Exception& ex) const;  // logs

  static const std::vector<int> DefaultDelayPerAttemptInMilliSeconds;

 private:
  unsigned _maxNumberOfRetry, _currentRetryCount = 0;
  std::vector<int> _delays;
};

template <class T>
class RetryStrategyTask final : public IRetryStrategyTask<T> {
 public:
  using Operation = std::function<IPromise<T>()>;
  // times: attempts in all; fewer than one count as one.
  RetryStrategyTask(unsigned times, Operation operation,
                    std::vector<int> delays = RetryCount::DefaultDelayPerAttemptInMilliSeconds)
      : run(std::make_shared<Run>(RetryCount(times, std::move(delays)), std::move(operation))) {}

  IPromise<T> ExecuteWithRetry() override {
    run->count.Begin();
    auto outcome = NewPromise<T>();
    Attempt(run, outcome);
    return outcome;
  }

 private:
  struct Run {
    RetryCount count;
    Operation operation;
  };
  static void Attempt(std::shared_ptr<Run> run, IPromise<T> outcome) {
    run->count.CountAttempt();
    IPromise<T> attempt;
    try {
      attempt = run->operation();
      if (!attempt) throw NullReferenceException("the operation gave no promise");
    } catch (...) {
      attempt = Promise<T>::Failed(ExceptionPtr::Current());
    }
    if constexpr (std::is_void_v<T>)
      attempt->Then(Always, [outcome] { outcome->Resolve(); });
    else
      attempt->Then(Always, [outcome](const T& value) { outcome->Resolve(value); });
    attempt->Catch(Always, [run, outcome](const ExceptionPtr& ex) {
      if (run->count.WasLast()) return outcome->Fail(ex);
      TaskPool::Milliseconds delay;
      try {
        delay = run->count.CreateDelayForException(*ex);
      } catch (const Exception& noDelay) {
        return outcome->Fail(noDelay);
      }
      TaskPool::Post([run, outcome] { Attempt(run, outcome); }, delay);
    });
  }
  std::shared_ptr<Run> run;
};
