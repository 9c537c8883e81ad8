// The logger behind HybridDebug: which kinds of line are on, the breadcrumbs and the timed reports. Lines go
// to the DebugConsole, errors to the tracker as well. Any thread.
#pragma once

#include <deque>
#include <memory>
#include <mutex>
#include <string>

#include "framework/IErrorTracker.h"
#include "framework/ProcessReport.h"
#include "framework/logging/EnumMask.h"
#include "framework/logging/History.h"

// The face of a logger that HybridDebug hands out. Lines, breadcrumbs and reports are separate
// streams: adding a breadcrumb or a report prints nothing by itself.
class IDebug {
 public:
  // Virtual because HybridDebug owns loggers through pointers to this type.
  virtual ~IDebug() = default;
  virtual void Reset() = 0;
  virtual std::shared_ptr<IHistory<std::string>> History() = 0;
  virtual void AddHistory(std::string data) = 0;
  virtual void Log(DebugLogType type, const std::string& msg) = 0;
  virtual void LogError(const std::string& msg, const std::exception& exception) = 0;
  virtual std::string GetReports() = 0;
  // The report is shared, and its text is made when GetReports asks for it, not here.
  virtual void AddReport(std::shared_ptr<IProcessReport> data) = 0;
  virtual EnumMask<DebugLogType> LogActive() const = 0;
  virtual void SetLogActive(EnumMask<DebugLogType> types) = 0;
  virtual EnumMask<DebugLogType> LogForEvent() const = 0;
  virtual void SetLogForEvent(EnumMask<DebugLogType> types) = 0;
  virtual bool IsLogTypeEnabled(DebugLogType type) const = 0;
  virtual void SetLogTypeEnabled(DebugLogType type, bool enable) = 0;
  // True when the type is on in both masks.
  virtual bool IsLogTypeEnabledForEvent(DebugLogType type) const = 0;
  virtual void SetLogTypeEnabledForEvent(DebugLogType type, bool enable) = 0;
};

// Everything but the writing of lines, which is left to the derived class. Accessors return masks
// by value, so changing a returned mask has no effect until it is set again.
class BaseLog : public IDebug {
 public:
  explicit BaseLog(unsigned capacity);
  // Empties the breadcrumbs; the masks and the reports stay.
  void Reset() override { _history->Clear(); }
  // The live history: what is added later shows up in it, and clearing it clears the logger's own.
  std::shared_ptr<IHistory<std::string>> History() override { return _history; }
  void AddHistory(std::string data) override { _history->Add(std::move(data)); }
  std::string GetReports() override;
  void AddReport(std::shared_ptr<IProcessReport> data) override;
  EnumMask<DebugLogType> LogActive() const override;
  void SetLogActive(EnumMask<DebugLogType> types) override;
  EnumMask<DebugLogType> LogForEvent() const override;
  void SetLogForEvent(EnumMask<DebugLogType> types) override;
  bool IsLogTypeEnabled(DebugLogType type) const override;
  void SetLogTypeEnabled(DebugLogType type, bool enable) override;
  bool IsLogTypeEnabledForEvent(DebugLogType type) const override;
  void SetLogTypeEnabledForEvent(DebugLogType type, bool enable) override;

  static constexpr const char* ReportStarter = "----------REPORT--------";
  static constexpr const char* ReportEnder = "----------End--------";
  static constexpr std::size_t MostReports = 200;  // the latest: one comes with every request

 private:
  // The leading :: is needed because the method History hides the class of that name. Used without
  // the lock below: the pointer is set once in the constructor and the history locks itself.
  std::shared_ptr<::History<std::string>> _history;
  // Guards both masks and the reports. It isn't recursive, so no method may call another locking
  // one while holding it.
  mutable std::mutex lock;
  EnumMask<DebugLogType> _logActive, _logForEvent;
  std::deque<std::shared_ptr<IProcessReport>> _reports;
};

// The game's: errors also go to the tracker.
class DeviceDebug final : public BaseLog {
 public:
  // The tracker may be null, which leaves console output alone.
  explicit DeviceDebug(unsigned capacity, IErrorTracker* tracker = nullptr)
      : BaseLog(capacity), tracker(tracker) {}
  std::shared_ptr<IHistory<std::string>> History() override;
  void Log(DebugLogType type, const std::string& msg) override;
  void LogError(const std::string& msg, const std::exception& exception) override;
  static bool ShouldLogToServer(DebugLogType type);

 private:
  // Not owned; it must outlive the logger, which HybridDebug keeps until the process ends.
  IErrorTracker* tracker;
};
