// Where the older stream's groups of events go. A sender answers once, on any thread and at any later time.
#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <mutex>

#include "eventstream/Event.h"

namespace eventstream {

class IEventSender {
 public:
  using Answer = std::function<void(bool sent)>;
  virtual ~IEventSender() = default;
  virtual void SendEvents(const std::vector<Event>& eventsToSend, Answer callback) = 0;
};

class NullEventSender final : public IEventSender {
 public:
  void SendEvents(const std::vector<Event>&, Answer callback) override { callback(true); }
};

class DelegateEventSender final : public IEventSender {
 public:
  using Delegate = std::function<void(const std::vector<Event>&, Answer)>;
  explicit DelegateEventSender(Delegate send) : send(std::move(send)) {}
  void SendEvents(const std::vector<Event>& events, Answer callback) override {
    send(events, std::move(callback));
  }

 private:
  Delegate send;
};

// Sends one group at a time, in order. A failed one stays first in line, untold, until the next SendEvents.
// Must be held by a shared_ptr: it lives on until the inner sender has answered.
class StoringEventSenderProxy final : public IEventSender,
                                      public std::enable_shared_from_this<StoringEventSenderProxy> {
 public:
  explicit StoringEventSenderProxy(std::shared_ptr<IEventSender> eventSender)
      : inner(std::move(eventSender)) {}
  void SendEvents(const std::vector<Event>& events, Answer callback) override;
  int UnsentCount() const;

 private:
  struct Group {
    std::vector<Event> events;
    Answer callback;
  };
  void TrySend();
  void Complete(const std::shared_ptr<Group>& group, bool sent);

  const std::shared_ptr<IEventSender> inner;
  mutable std::mutex lock;
  std::deque<std::shared_ptr<Group>> groups;
  bool inFlight = false;
};

}  // namespace eventstream
