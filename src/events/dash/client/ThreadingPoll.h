// Does something again and again, with a sleep before each time. It goes by real time and acts on the main
// thread.
#pragma once

#include "backend/Cancellation.h"

enum class PollingStatus { Stopped, Started };

class ThreadingPoll final : public Tracked {
 public:
  explicit ThreadingPoll(Callback<> operation) : _operation(std::move(operation)) {}

  void Start();            // nothing when it has started, paused or not
  void Pause(bool pause);  // it sleeps on, and skips its turns
  void Stop();

  int MillisecondsTimeout = 10000;

 private:
  IPromise<> Loop(CancellationToken token);

  Callback<> _operation;
  CancellationToken _cancellation;
  PollingStatus _status = PollingStatus::Stopped;
  bool _active = true;
};
