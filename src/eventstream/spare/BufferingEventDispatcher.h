// Collects the older stream's events and hands them to a sender in groups: when there are enough, or some
// time after the first. A failed group is told of and forgotten. Any thread.
#pragma once

#include <condition_variable>
#include <thread>

#include "eventstream/spare/EventSenders.h"
#include "framework/AnyThreadEvent.h"

namespace eventstream {

class IEventDispatcher {
 public:
  using Failures = AnyThreadEvent<const std::vector<Event>&>;
  virtual ~IEventDispatcher() = default;
  virtual Failures& SendFailed() = 0;
  virtual void Dispatch(Event event) = 0;
  virtual void Flush() = 0;
};

class BufferingEventDispatcher final : public IEventDispatcher {
 public:
  explicit BufferingEventDispatcher(std::shared_ptr<IEventSender> sender);
  ~BufferingEventDispatcher() override { Dispose(); }

  Failures& SendFailed() override { return *sendFailed; }
  void Dispatch(Event event) override;
  void Flush() override;
  void Dispose() { Flush(); }

  std::atomic<std::chrono::milliseconds> FlushDelay{std::chrono::seconds(10)};
  std::atomic<int> MaxQueueSize = 10;

 private:
  void RunTimer(const std::stop_token& stop);
  void Send(std::unique_lock<std::mutex>& guard);  // lets go of the lock first: a sender may dispatch

  const std::shared_ptr<IEventSender> sender;
  const std::shared_ptr<Failures> sendFailed = std::make_shared<Failures>();  // answers may outlive this
  std::mutex lock;
  std::condition_variable_any changed;
  std::vector<Event> queue;
  std::optional<std::chrono::steady_clock::time_point> due;
  std::jthread timer;  // last, so that it ends first
};

}  // namespace eventstream
