// Turns events into batches on a thread of its own: one for each event of high priority, one open batch a
// user for the others, saved when it is full or at a flush. Each save wakes the batch sender.
#pragma once

#include <deque>
#include <map>

#include "eventstream/Pausable.h"
#include "eventstream/UserProviders.h"
#include "eventstream/storage/IBatchStorage.h"

namespace eventstream {

class IEventsBatcher : public virtual IPausable {
 public:
  using Maker = std::function<std::optional<Event>()>;

  virtual void Add(Event event, EventPriority priority, bool skipUserId) = 0;  // only queues it
  virtual void AddDeferred(Maker make) = 0;  // a normal one of the user; the loop makes it, or drops it
  // A flush that is waited for: true when all that was added before is in the storage.
  virtual bool FlushWithin(std::chrono::milliseconds patience) = 0;
};

class EventsBatcher final : public Pausable, public IEventsBatcher {
 public:
  EventsBatcher(std::shared_ptr<IPausable> batchSender, std::shared_ptr<IUserIdProvider> userIdProvider,
                std::shared_ptr<IBatchStorage> storage,
                std::shared_ptr<IBatchFullnessChecker> fullnessChecker, Period flushPeriod,
                LogAction logAction = {});
  ~EventsBatcher() override { Dispose(); }

  void Add(Event event, EventPriority priority, bool skipUserId) override;
  void AddDeferred(Maker make) override;
  void Flush() override { AskForFlush(); }
  bool FlushWithin(std::chrono::milliseconds patience) override;

 private:
  struct UserEvent {
    eventstream::Event Event;
    Maker make;  // in its place
    std::string UserId;
    Moment added;
  };
  using OpenBatch = std::shared_ptr<EventsBatch>;

  void Pass(std::stop_token stop) override;
  void SendHighPriorityEventsImmediately();
  void BatchingNormalPriorityEvents(const std::stop_token& stop);
  void Enqueue(UserEvent event, EventPriority priority, bool skipUserId);
  std::uint64_t AskForFlush();  // its number; 0 while paused or disposed
  std::optional<UserEvent> Take(EventPriority priority);
  bool Make(UserEvent& event) const;  // false: a deferred one came to nothing
  OpenBatch NewBatch(EventPriority priority, const UserEvent& first);
  void Append(const char* step, EventsBatch& batch, Event event);
  void Save(const Batch& batch);

  const std::shared_ptr<IPausable> _batchSender;
  const std::shared_ptr<IUserIdProvider> _userIdProvider;
  const std::shared_ptr<IBatchStorage> _storage;
  const std::shared_ptr<IBatchFullnessChecker> _batchFullnessChecker;

  // The loop's own. A batch stays here until a save has returned, so one that throws loses nothing.
  std::map<std::string, OpenBatch> _batches;
  OpenBatch urgent;
  Moment lastCreation;

  std::mutex queues;
  std::array<std::deque<UserEvent>, 2> _events;  // by priority
  std::size_t inOpenBatches = 0;                 // or more
  std::uint64_t flushesAsked = 0, flushesDone = 0;
  std::condition_variable flushed;
};

}  // namespace eventstream
