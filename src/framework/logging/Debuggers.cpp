/*
 * Implements the shared part of the loggers and the game's own logger. BaseLog keeps the type
 * masks and the latest reports under one lock, and the breadcrumbs in a history with its own.
 * DeviceDebug first checks the mask, then writes to the console, then passes errors to the tracker
 * if there is one. Report guards that last step against calls that come back from the tracker
 * itself.
 */
#include "framework/logging/Debuggers.h"

#include <fmt/core.h>

#include "framework/logging/DebugConsole.h"

// ---- What the loggers share

BaseLog::BaseLog(unsigned capacity) : _history(std::make_shared<::History<std::string>>(capacity)) {
  // All types start active, while the mask for events starts empty.
  _logActive.Set();
}

std::string BaseLog::GetReports() {
  std::deque<std::shared_ptr<IProcessReport>> reports;
  {
    // Copies just the pointers under the lock. The texts are built after it is released, so slow
    // reports don't hold up other threads, and a report dropped meanwhile stays alive.
    std::lock_guard guard(lock);
    reports = _reports;
  }
  std::string text = std::string(ReportStarter) + "\n";
  for (auto& report : reports) text += report->ToString() + "\n";
  return text + ReportEnder + "\n";
}

void BaseLog::AddReport(std::shared_ptr<IProcessReport> data) {
  if (!data) return;
  std::lock_guard guard(lock);
  _reports.push_back(std::move(data));
  // The 201st report pushes out the oldest.
  if (_reports.size() > MostReports) _reports.pop_front();
}

EnumMask<DebugLogType> BaseLog::LogActive() const {
  std::lock_guard guard(lock);
  return _logActive;
}
void BaseLog::SetLogActive(EnumMask<DebugLogType> types) {
  std::lock_guard guard(lock);
  _logActive = types;
}
EnumMask<DebugLogType> BaseLog::LogForEvent() const {
  std::lock_guard guard(lock);
  return _logForEvent;
}
void BaseLog::SetLogForEvent(EnumMask<DebugLogType> types) {
  std::lock_guard guard(lock);
  _logForEvent = types;
}
bool BaseLog::IsLogTypeEnabled(DebugLogType type) const { return LogActive().IsSet(type); }
void BaseLog::SetLogTypeEnabled(DebugLogType type, bool enable) {
  // Changes the mask directly: calling LogActive here would take the same lock twice and hang.
  std::lock_guard guard(lock);
  if (enable)
    _logActive.Set(type);
  else
    _logActive.Clear(type);
}
bool BaseLog::IsLogTypeEnabledForEvent(DebugLogType type) const {
  // Takes the lock twice, one after the other, so the two masks may come from slightly different
  // moments.
  return IsLogTypeEnabled(type) && LogForEvent().IsSet(type);
}
void BaseLog::SetLogTypeEnabledForEvent(DebugLogType type, bool enable) {
  std::lock_guard guard(lock);
  if (enable)
    _logForEvent.Set(type);
  else
    _logForEvent.Clear(type);
}

// ---- The game's logger

namespace {
// An error inside the tracker must not be reported to the tracker.
template <class F>
void Report(F report) {
  // Kept per thread, so a report under way on one thread doesn't hold back those of another.
  static thread_local bool reporting = false;
  if (std::exchange(reporting, true)) return;
  try {
    report();
  } catch (const std::exception& e) {
    // Goes straight to the console; Log could lead back to the tracker that has just failed.
    DebugConsole::Write(DebugLogType::Error, std::string("the error tracker: ") + e.what());
  }
  reporting = false;
}
std::string WithException(const std::string& msg, const std::exception& exception) {
  return fmt::format("{} ({}: {})", msg, TypeNameOf(exception), exception.what());
}
}  // namespace

bool DeviceDebug::ShouldLogToServer(DebugLogType type) {
  return type == DebugLogType::Error || type == DebugLogType::Assert || type == DebugLogType::Exception;
}

std::shared_ptr<IHistory<std::string>> DeviceDebug::History() {
  // Hands out a copy, oldest first, instead of the live history. AddHistory still reaches the live
  // one, but adding to this copy throws.
  return std::make_shared<FixedHistory<std::string>>(BaseLog::History()->GetAll(true));
}

void DeviceDebug::Log(DebugLogType type, const std::string& msg) {
  if (!IsLogTypeEnabled(type)) return;
  // The console comes first, so the line is kept even when the tracker fails.
  DebugConsole::Write(type, msg);
  if (tracker && ShouldLogToServer(type)) Report([&] { tracker->Notify(type, msg); });
}

void DeviceDebug::LogError(const std::string& msg, const std::exception& exception) {
  if (!IsLogTypeEnabled(DebugLogType::Error)) return;
  DebugConsole::Write(DebugLogType::Error, WithException(msg, exception));
  // The tracker gets the exception itself, not the text joined for the console.
  if (tracker) Report([&] { tracker->NotifyError(msg, exception); });
}
