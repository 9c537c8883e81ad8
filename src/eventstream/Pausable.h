// What the batcher and the batch sender share: a thread that makes a pass whenever it is woken, and a timer
// that calls Flush. A pass that throws is logged, and the next wake-up brings another. Any thread.
#pragma once

#include <chrono>
#include <condition_variable>
#include <mutex>
#include <thread>

#include "eventstream/LogAction.h"

namespace eventstream {

class IPausable {
 public:
  virtual ~IPausable() = default;
  virtual void Flush() = 0;
  virtual void Pause() = 0;    // the timer stops and wake-ups are dropped; a pass under way ends
  virtual void Resume() = 0;   // with a Flush
  virtual void Dispose() = 0;  // ends the thread for good, and saves nothing
};

class Pausable : public virtual IPausable {
 public:
  using Period = std::chrono::milliseconds;

  void Pause() override;
  void Resume() override;
  void Dispose() override;

 protected:
  Pausable(Period flushPeriod, LogAction logAction)
      : _logAction(std::move(logAction)), _flushPeriod(flushPeriod) {}

  // The thread uses the whole object: Start is the last thing that a constructor does, and Dispose the first
  // of a destructor. The two texts are for the log.
  void Start(const char* loopName, const char* waitsFor);
  virtual void Pass(std::stop_token stop) = 0;
  void ReleaseWaitHandler();  // at most one wake-up is pending
  bool IsRunning() const { return !paused && !stopping.stop_requested(); }

  const LogAction _logAction;

 private:
  using Clock = std::chrono::steady_clock;
  void Loop(const char* name, const char* waitsFor);
  bool Sleep();  // false: disposed

  const Period _flushPeriod;
  std::mutex lock;
  std::condition_variable changed;
  Clock::time_point nextTick;
  bool woken = true;
  std::atomic<bool> paused = false;
  std::stop_source stopping;
  std::mutex joining;
  std::thread thread;
};

}  // namespace eventstream
