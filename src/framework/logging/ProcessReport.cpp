/*
 * Adds up the time between Start and Stop over several rounds and reports it, in milliseconds,
 * with the collected info. Each method here takes the lock.
 */
#include "framework/ProcessReport.h"

#include <fmt/core.h>

#include <utility>

void ProcessReport::Start() {
  std::lock_guard guard(lock);
  // A second Start in the same round keeps the first time.
  if (!std::exchange(running, true)) started = Clock::now();
}
void ProcessReport::Stop() {
  std::lock_guard guard(lock);
  if (std::exchange(running, false)) elapsed += Clock::now() - started;
  _completed = true;
}
void ProcessReport::AddInfo(const std::string& info) {
  std::lock_guard guard(lock);
  _info += info;
}
std::string ProcessReport::ToString() const {
  std::lock_guard guard(lock);
  if (!_completed) return _tag + " still in pending";
  return fmt::format("{} {} elapsedTime {}", _tag, _info,
                     std::chrono::duration_cast<std::chrono::milliseconds>(elapsed).count());
}
