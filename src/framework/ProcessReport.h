// How long something took, with notes on it. Whoever times it hands the report to HybridDebug::AddReport,
// which keeps the latest ones. Any thread.
#pragma once

#include <chrono>
#include <mutex>
#include <string>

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
