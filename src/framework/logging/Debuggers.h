// What stands behind HybridDebug: the loggers, the breadcrumbs and the timed reports. Any thread may use them.
#pragma once

#include <chrono>
#include <deque>
#include <exception>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "framework/logging/CircularBuffer.h"
#include "framework/logging/EnumMask.h"

enum class DebugLogType { Error, Assert, Warning, Log, Exception };

// Where errors are reported to. Called on the thread that logs.
class IErrorTracker {
 public:
  virtual ~IErrorTracker() = default;
  virtual void Notify(DebugLogType type, const std::string& msg) = 0;
  virtual void NotifyError(const std::string& msg, const std::exception& exception) = 0;
};

// ---- Breadcrumbs

std::int64_t FileTime(std::int64_t utcMilliseconds);  // 100 ns steps since 1 January 1601
std::int64_t FileTimeNow();

class IHistoryResult {
 public:
  virtual ~IHistoryResult() = default;
  virtual std::int64_t DateTime() const = 0;  // UTC, milliseconds since 1970
  virtual std::string Key() const = 0;        // the same as a file time, in decimal
  virtual std::string ToString() const = 0;
};

std::string HistoryText(const std::string& data, std::int64_t utcMilliseconds);
std::int64_t HistoryNow();

template <class T>
class HistoryElement final : public IHistoryResult {
 public:
  HistoryElement() = default;
  explicit HistoryElement(T data, std::int64_t utcMilliseconds = HistoryNow())
      : _data(std::move(data)), _dateDateTime(utcMilliseconds) {}
  std::int64_t DateTime() const override { return _dateDateTime; }
  std::string Key() const override { return std::to_string(FileTime(_dateDateTime)); }
  std::string ToString() const override { return HistoryText(_data, _dateDateTime); }
  const T& Data() const { return _data; }
  bool Empty() const { return _dateDateTime == 0; }

 private:
  T _data{};
  std::int64_t _dateDateTime = 0;
};

template <class T>
class IHistory {
 public:
  virtual ~IHistory() = default;
  virtual void Add(T element) = 0;
  virtual void Clear() = 0;
  virtual std::vector<HistoryElement<T>> GetAll(bool sorted) const = 0;  // sorted: oldest first
};

// The last so many.
template <class T>
class History final : public IHistory<T> {
 public:
  explicit History(unsigned capacity) : _circularBuffer(capacity) {}
  void Add(T element) override {
    std::lock_guard guard(lock);
    _circularBuffer.Enqueue(HistoryElement<T>(std::move(element)));
  }
  void Clear() override {
    std::lock_guard guard(lock);
    _circularBuffer.Clear();
  }
  std::vector<HistoryElement<T>> GetAll(bool sorted) const override {
    std::vector<HistoryElement<T>> all;
    std::lock_guard guard(lock);
    if (sorted) {
      for (auto& element : _circularBuffer)
        all.push_back(element);  // the order of arrival is the order of time
    } else {
      for (auto& element : _circularBuffer.Buffer())
        if (!element.Empty()) all.push_back(element);
    }
    return all;
  }

 private:
  mutable std::mutex lock;
  CircularBuffer<HistoryElement<T>> _circularBuffer;
};

// A copy that later breadcrumbs don't change.
template <class T>
class FixedHistory final : public IHistory<T> {
 public:
  explicit FixedHistory(std::vector<HistoryElement<T>> elements) : _elements(std::move(elements)) {}
  void Add(T) override { throw NotImplementedException("a fixed history takes nothing more"); }
  void Clear() override { throw NotImplementedException("a fixed history stays as it is"); }
  std::vector<HistoryElement<T>> GetAll(bool) const override { return _elements; }

 private:
  std::vector<HistoryElement<T>> _elements;
};

// ---- Timed reports

class IProcessReport {
 public:
  virtual ~IProcessReport() = default;
  virtual void Start() = 0;
  virtual void Stop() = 0;
  virtual void AddInfo(const std::string& info) = 0;
  virtual std::string ToString() const = 0;
};

class ProcessReport final : public IProcessReport {
 public:
  explicit ProcessReport(std::string tag) : _tag(std::move(tag)) {}
  void Start() override;
  void Stop() override;
  void AddInfo(const std::string& info) override;
  std::string ToString() const override;

 private:
  using Clock = std::chrono::steady_clock;
  mutable std::mutex lock;
  Clock::time_point started{};
  Clock::duration elapsed{};
  std::string _tag, _info = "[info] ";
  bool running = false, _completed = false;
};

// ---- Loggers

class IDebug {
 public:
  virtual ~IDebug() = default;
  virtual void Reset() = 0;
  virtual std::shared_ptr<IHistory<std::string>> History() = 0;
  virtual void AddHistory(std::string data) = 0;
  virtual void Log(DebugLogType type, const std::string& msg) = 0;
  virtual void LogError(const std::string& msg, const std::exception& exception) = 0;
  virtual std::string GetReports() = 0;
  virtual void AddReport(std::shared_ptr<IProcessReport> data) = 0;
  virtual EnumMask<DebugLogType> LogActive() const = 0;
  virtual void SetLogActive(EnumMask<DebugLogType> types) = 0;
  virtual EnumMask<DebugLogType> LogForEvent() const = 0;
  virtual void SetLogForEvent(EnumMask<DebugLogType> types) = 0;
  virtual bool IsLogTypeEnabled(DebugLogType type) const = 0;
  virtual void SetLogTypeEnabled(DebugLogType type, bool enable) = 0;
  virtual bool IsLogTypeEnabledForEvent(DebugLogType type) const = 0;
  virtual void SetLogTypeEnabledForEvent(DebugLogType type, bool enable) = 0;
};

class BaseLog : public IDebug {
 public:
  explicit BaseLog(unsigned capacity);
  void Reset() override { _history->Clear(); }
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
  std::shared_ptr<::History<std::string>> _history;
  mutable std::mutex lock;
  EnumMask<DebugLogType> _logActive, _logForEvent;
  std::deque<std::shared_ptr<IProcessReport>> _reports;
};

// The game's: errors also go to the tracker.
class DeviceDebug final : public BaseLog {
 public:
  explicit DeviceDebug(unsigned capacity, IErrorTracker* tracker = nullptr)
      : BaseLog(capacity), tracker(tracker) {}
  std::shared_ptr<IHistory<std::string>> History() override;
  void Log(DebugLogType type, const std::string& msg) override;
  void LogError(const std::string& msg, const std::exception& exception) override;
  static bool ShouldLogToServer(DebugLogType type);

 private:
  IErrorTracker* tracker;
};

// For tools: all on the console, breadcrumbs too.
class EditorDebug final : public BaseLog {
 public:
  using BaseLog::BaseLog;
  void AddHistory(std::string data) override;
  void Log(DebugLogType type, const std::string& msg) override;
  void LogError(const std::string& msg, const std::exception& exception) override;
};
