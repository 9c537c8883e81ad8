// Breadcrumbs: the last things that the game did, each with its moment. They go with every error report. The
// logger keeps them; the game adds one with HybridDebug::AddHistory. Any thread.
#pragma once

#include <cstdint>
#include <mutex>
#include <string>
#include <vector>

#include "framework/logging/CircularBuffer.h"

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
