#include "framework/spare/RetryStrategyTask.h"

const std::vector<int> RetryCount::DefaultDelayPerAttemptInMilliSeconds{500,  1000, 1500, 2000,
                                                                        2500, 3000, 3500, 6000};

// The table is read at the number of attempts made, so its first entry is never chosen.
int RetryCount::GetNextRetryWaitingTime() const {
  HybridDebug::Log(DebugLogType::Log, "GetNextRetryWaitingTime");
  if (_delays.empty()) throw InvalidOperationException("the table of waits has no element");
  int result = _delays[std::min<std::size_t>(_currentRetryCount, _delays.size() - 1)];
  HybridDebug::Log(DebugLogType::Log, "result {}", result);
  return result;
}

TaskPool::Milliseconds RetryCount::CreateDelayForException(const Exception& ex) const {
  HybridDebug::Log(DebugLogType::Log, "retry failed {}/{} exception {}", _currentRetryCount,
                   _maxNumberOfRetry, ex.ToString());
  int delay = GetNextRetryWaitingTime();
  HybridDebug::Log(DebugLogType::Log,
                   "Exception on attempt {} of {}. Will retry after sleeping for {} exception={}.",
                   _currentRetryCount, _maxNumberOfRetry, delay, ex.ToString());
  return TaskPool::Milliseconds(delay);
}
