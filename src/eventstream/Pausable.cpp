/*
 * Runs Pass on a thread of its own, once at the start and then after each wake or tick. A tick
 * only calls Flush, which is expected to wake the loop through ReleaseWaitHandler. The flags woken
 * and paused and the next tick are guarded by one mutex, which is not held during Pass or Flush.
 */
#include "eventstream/Pausable.h"

#include "framework/Exception.h"

namespace eventstream {

namespace {
thread_local const Pausable* loopOfThisThread = nullptr;
}

void Pausable::Start(const char* loopName, const char* waitsFor) {
  // Set before the thread exists, as its first Sleep reads it.
  nextTick = Clock::now() + _flushPeriod;
  thread = std::thread([=, this] { Loop(loopName, waitsFor); });
}

void Pausable::Loop(const char* name, const char* waitsFor) {
  loopOfThisThread = this;
  _logAction("{} started.", name);
  for (;;) {
    try {
      if (IsRunning()) Pass(stopping.get_token());
    } catch (...) {
      // An exception ends this pass, not the loop.
      _logAction("{} exception! {}", name, ExceptionPtr::Current()->ToString());
    }
    _logAction("{} going to sleep waiting for {}.", name, waitsFor);
    if (!Sleep()) break;
    _logAction("{} waken up.", name);
  }
  _logAction("{} finished.", name);
}

bool Pausable::Sleep() {
  std::unique_lock guard(lock);
  while (!stopping.stop_requested()) {
    if (paused) {
      changed.wait(guard);
    } else if (Clock::now() >= nextTick) {
      // Counted from now, so ticks missed during a long pass are not made up. Being tested before
      // woken, the tick comes even under constant waking.
      nextTick = Clock::now() + _flushPeriod;
      // Flush may take this lock again to set woken.
      guard.unlock();
      Flush();
      guard.lock();
    } else if (std::exchange(woken, false)) {
      return true;
    } else {
      changed.wait_until(guard, Clock::time_point(nextTick));
    }
  }
  return false;
}

void Pausable::ReleaseWaitHandler() {
  {
    std::lock_guard guard(lock);
    // Several wakes before the loop looks make one pass.
    if (!IsRunning() || std::exchange(woken, true)) return;
  }
  changed.notify_one();
}

void Pausable::Pause() {
  std::lock_guard guard(lock);
  // Does not interrupt a pass under way.
  paused = true;
}

void Pausable::Resume() {
  {
    std::lock_guard guard(lock);
    paused = false;
    woken = false;  // so that the flush is what wakes the loop
    nextTick = Clock::now() + _flushPeriod;
  }
  Flush();
}

void Pausable::Dispose() {
  stopping.request_stop();
  {
    std::lock_guard guard(lock);  // the loop has either seen the request, or waits
    changed.notify_one();
  }
  // A thread cannot join itself.
  if (loopOfThisThread == this) return;  // a listener's call: the destructor joins
  // Of two threads disposing at once, the second finds nothing left to join.
  std::lock_guard guard(joining);
  if (thread.joinable()) thread.join();
}

}  // namespace eventstream
