// The entry of the event stream: processors, then the batcher, its storage, and the batch sender. Any thread;
// nothing here waits for the disk or the network. Only a malformed event comes back to its sender, as an
// exception.
#pragma once

#include "eventstream/EventProcessors.h"
#include "eventstream/EventsBatcher.h"
#include "eventstream/sending/BatchSender.h"

namespace eventstream {

class IZkvEventStream : public IEventStream {
 public:
  virtual SendFailedEvent& SendFailed() = 0;
  virtual void SendStoredEvents() = 0;
  virtual void SendNow(Event event) = 0;           // in a batch of its own, ahead of the others
  virtual void SendUnauthorized(Event event) = 0;  // as nobody's
  virtual void SendUnauthorizedNow(Event event) = 0;
  // As SendAsync, for a thread that has no time: the event is made and processed on the batching loop, where
  // a malformed one is only logged.
  virtual void SendDeferred(std::function<Event()> make) = 0;
  virtual void Pause() = 0;
  virtual void Resume() = 0;
  virtual void Dispose() = 0;  // what is not in the storage yet is lost
};

class ZkvEventStream final : public IZkvEventStream, public Tracked {
 public:
  ZkvEventStream(std::shared_ptr<IEventsBatcher> batcher, std::shared_ptr<IBatchSender> sender,
                 std::shared_ptr<IEventProcessor> eventProcessor);

  void SendAsync(Event event) override { SendInternal(std::move(event), EventPriority::Normal, false); }
  void SendNow(Event event) override { SendInternal(std::move(event), EventPriority::High, false); }
  void SendUnauthorized(Event event) override { SendInternal(std::move(event), EventPriority::Normal, true); }
  void SendUnauthorizedNow(Event event) override {
    SendInternal(std::move(event), EventPriority::High, true);
  }
  void SendDeferred(std::function<Event()> make) override;
  void Flush() override { _batcher->Flush(); }
  void SendStoredEvents() override { _sender->Flush(); }
  SendFailedEvent& SendFailed() override { return *sendFailed; }
  void Pause() override;
  void Resume() override;
  void Dispose() override;

 private:
  void SendInternal(Event event, EventPriority priority, bool skipUserId);

  const std::shared_ptr<IEventsBatcher> _batcher;
  const std::shared_ptr<IBatchSender> _sender;
  const std::shared_ptr<IEventProcessor> _eventProcessor;
  // Shared with the sending loop, which may be telling of a failure while this object ends.
  const std::shared_ptr<SendFailedEvent> sendFailed = std::make_shared<SendFailedEvent>();
};

}  // namespace eventstream
