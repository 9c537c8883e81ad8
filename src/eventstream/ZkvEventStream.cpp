/*
 * Checks and processes an event on the caller's thread, then hands what is left to the batcher. A
 * deferred event takes the same steps later, in a closure given to the batcher. Failures that the
 * batch sender reports are passed on to this stream's own listeners.
 */
#include "eventstream/ZkvEventStream.h"

namespace eventstream {

namespace {
// An empty result means that the processor stopped the event, which is no error: it is dropped
// silently. The two checks throw before the processor sees the event.
std::optional<Event> Processed(Event event, const IEventProcessor& processor) {
  if (event.Name.empty()) throw ArgumentNullException("Name");
  if (!event.Fields.IsObject()) throw ArgumentException("Fields", "Fields cannot be an empty collection.");
  EventProcessorResult result = processor.Process(std::move(event));
  if (result.StopProcessing) return {};
  return std::move(result.Event);
}
}  // namespace

ZkvEventStream::ZkvEventStream(std::shared_ptr<IEventsBatcher> batcher, std::shared_ptr<IBatchSender> sender,
                               std::shared_ptr<IEventProcessor> eventProcessor)
    : _batcher(std::move(batcher)), _sender(std::move(sender)), _eventProcessor(std::move(eventProcessor)) {
  // The handler holds the shared event object and not this, so a call under way doesn't need the
  // stream.
  _sender->SendFailed.Add(
      *this, [own = sendFailed](const ZkvEventStreamSendFailedDto& failure) { (*own)(failure); });
}

void ZkvEventStream::SendInternal(Event event, EventPriority priority, bool skipUserId) {
  if (auto passed = Processed(std::move(event), *_eventProcessor))
    _batcher->Add(std::move(*passed), priority, skipUserId);
}

void ZkvEventStream::SendDeferred(std::function<Event()> make) {
  // The processor is captured by its own pointer for the same reason: the closure may run after
  // the stream is gone.
  _batcher->AddDeferred(
      [make = std::move(make), processor = _eventProcessor] { return Processed(make(), *processor); });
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
  // The handler goes first, while the sender may still be at work.
  _sender->SendFailed.RemoveOwner(*this);
  _sender->Dispose();
  _batcher->Dispose();
}

}  // namespace eventstream
