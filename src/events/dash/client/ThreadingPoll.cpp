#include "events/dash/client/ThreadingPoll.h"

#include "framework/Async.h"

void ThreadingPoll::Start() {
  if (std::exchange(_status, PollingStatus::Started) == PollingStatus::Started) return;
  _active = true;
  _cancellation = CancellationToken::New();
  Loop(_cancellation);
}

void ThreadingPoll::Pause(bool pause) {
  if (_status == PollingStatus::Started) _active = !pause;
}

void ThreadingPoll::Stop() {
  if (std::exchange(_status, PollingStatus::Stopped) == PollingStatus::Started) _cancellation.Cancel();
}

IPromise<> ThreadingPoll::Loop(CancellationToken token) {
  while (true) {
    co_await Delay(std::max(MillisecondsTimeout, 1));
    if (token.IsCancellationRequested()) co_return;
    if (_active) _operation();
  }
}
