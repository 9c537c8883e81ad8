#include "eventstream/ZkvEventStream.h"

namespace eventstream {

ZkvEventStream::ZkvEventStream(std::shared_ptr<IEventsBatcher> batcher, std::shared_ptr<IBatchSender> sender,
                               std::shared_ptr<IEventProcessor> eventProcessor)
    : _batcher(std::move(batcher)), _sender(std::move(sender)), _eventProcessor(std::move(eventProcessor)) {
  _sender->SendFailed.Add(
      *this, [own = sendFailed](const ZkvEventStreamSendFailedDto& failure) { (*own)(failure); });
}

void ZkvEventStream::SendInternal(Event event, EventPriority priority, bool skipUserId) {
  if (event.Name.empty()) throw ArgumentNullException("Name");
  if (!event.Fields.IsObject()) throw ArgumentException("Fields", "Fields cannot be an empty collection.");
  EventProcessorResult result = _eventProcessor->Process(std::move(event));
  if (!result.StopProcessing) _batcher->Add(std::move(result.Event), priority, skipUserId);
}

void ZkvEventStream::Pause() {
  _batcher->Pause();
  _sender->Pause();
}

void ZkvEventStream::Resume() {
  _batcher->Resume();
  _sender->Resume();
}

void ZkvEventStream::Dispose() {
  _sender->SendFailed.RemoveOwner(*this);
  _sender->Dispose();
  _batcher->Dispose();
}

}  // namespace eventstream
