// The kinds of line that HybridDebug logs, and the one who hears of the errors among them. The game hands its
// tracker to HybridDebug::Start.
#pragma once

#include <exception>
#include <string>

enum class DebugLogType { Error, Assert, Warning, Log, Exception };

// Where errors are reported to. Called on the thread that logs.
class IErrorTracker {
 public:
  virtual ~IErrorTracker() = default;
  virtual void Notify(DebugLogType type, const std::string& msg) = 0;
  virtual void NotifyError(const std::string& msg, const std::exception& exception) = 0;
};
