// Where the whole game logs, from any thread:
//   HybridDebug::Log(DebugLogType::Warning, "no sprite for {}", key);
//   HybridDebug::LogError("the profile was not stored", exception);
//   HybridDebug::AddHistory("Collecting bonuses.");     // a breadcrumb: the last 60 go with error reports
// Everything shows on the console and in the log file; errors, asserts and exceptions go to the error
// tracker as well.
#pragma once

#include <fmt/core.h>

#include <memory>
#include <string>
#include <vector>

#include "framework/logging/Debuggers.h"

struct HybridDebugOptions {
  IErrorTracker* tracker = nullptr;  // must outlive the game's threads
  std::string logFile;               // none: the console only
};

class HybridDebug {
 public:
  // At start-up: from now on the engine's own lines come here too. Forgets breadcrumbs and reports of before.
  static void Start(HybridDebugOptions options);

  static void Log(DebugLogType type, const std::string& msg) { Debugger().Log(type, msg); }
  template <class A, class... B>
  static void Log(DebugLogType type, fmt::format_string<A, B...> format, A&& a, B&&... b) {
    Log(type, fmt::format(format, std::forward<A>(a), std::forward<B>(b)...));
  }
  static void LogError(const std::string& msg, const std::exception& exception) {
    Debugger().LogError(msg, exception);
  }

  static void AddHistory(std::string data) { Debugger().AddHistory(std::move(data)); }
  static std::vector<HistoryElement<std::string>> GetHistory() { return Debugger().History()->GetAll(true); }

  static void AddReport(std::shared_ptr<IProcessReport> data) { Debugger().AddReport(std::move(data)); }
  static void PrintReports();

  static void Reset() { Debugger().Reset(); }
  static void LogActive(EnumMask<DebugLogType> types) { Debugger().SetLogActive(types); }
  static void LogForEvent(EnumMask<DebugLogType> types) { Debugger().SetLogForEvent(types); }

  static IDebug& Debugger();
  static constexpr unsigned Capacity = 60;
};
