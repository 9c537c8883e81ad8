/*
 * Builds the pipeline from its far end back to the facade: HTTP sender, storage, batch sender,
 * batcher, then the processors. A part supplied in the config takes the place of the default one.
 * Batcher and batch sender get the same storage, and the batcher also holds the sender in order to
 * wake it. Each Resolve wraps the same batcher, sender and processors, so all facades share one
 * set of queues.
 */
#include "eventstream/DefaultContainer.h"

#include "eventstream/storage/BatchStorage.h"
#include "eventstream/storage/CompositeBatchStorage.h"
#include "eventstream/storage/InMemoryBatchStorage.h"

namespace eventstream {

namespace {
// The arguments are evaluated even when a part is given, so a strategy built for the batch sender
// is then simply dropped.
template <class Own, class Part, class... A>
std::shared_ptr<Part> GivenOr(const std::shared_ptr<Part>& given, A&&... arguments) {
  return given ? given : std::make_shared<Own>(std::forward<A>(arguments)...);
}
}  // namespace

// Members are built in the order of their declaration in the header, not of this list, and many
// take earlier ones. CreateEventProcessor reads three of them, so EventProcessor must stay behind
// those. The flush delay is cut to whole milliseconds: 0.25 seconds gives 250.
DefaultContainer::DefaultContainer(const EventStreamConfig& config)
    : EventsConfiguration(config.EventsConfiguration),
      AmbientContext(std::make_shared<eventstream::AmbientContext>()),
      EventStreamHttpSettings{config.Endpoint, config.AuthEndpoint},
      EventStreamHttpContentCreator(GivenOr<eventstream::EventStreamHttpContentCreator>(
          config.HttpContentCreator, config.DtoFormatter)),
      EventSender(GivenOr<HttpEventSender>(config.EventSender, EventStreamHttpSettings,
                                           EventStreamHttpContentCreator, config.HttpService,
                                           config.AuthHttpService, config.LogAction)),
      UserIdProvider(std::make_shared<eventstream::UserIdProvider>(config.UserIdSource)),
      AuthorizedFlagProvider(
          std::make_shared<eventstream::AuthorizedFlagProvider>(config.AuthorizedFlagSource)),
      EventStorage(config.EventStorage ? config.EventStorage : CreateBatchStorage(config)),
      BatchSender(GivenOr<eventstream::BatchSender>(
          config.BatchSender, EventStorage,
          GivenOr<SimpleBatchSendStrategy>(config.BatchSendStrategy, EventSender), UserIdProvider,
          AuthorizedFlagProvider, config.BatchSenderWakeupPeriod, config.LogAction)),
      EventsBatcher(GivenOr<eventstream::EventsBatcher>(
          config.EventsBatcher, BatchSender, UserIdProvider, EventStorage,
          std::make_shared<EventsCountBatchFullnessChecker>(config.DispatchMaxQueueSize),
          Pausable::Period(std::int64_t(config.DispatchFlushDelayInSeconds * 1000)), config.LogAction)),
      EventStreamSettings(std::make_shared<eventstream::EventStreamSettings>()),
      EventProcessor(config.EventProcessor ? config.EventProcessor
                                           : CreateEventProcessor(config.NameOfNameField)) {}

std::shared_ptr<IZkvEventStream> DefaultContainer::Resolve() const {
  return std::make_shared<ZkvEventStream>(EventsBatcher, BatchSender, EventProcessor);
}

// Memory takes what the disk refuses.
std::shared_ptr<IBatchStorage> DefaultContainer::CreateBatchStorage(const EventStreamConfig& config) {
  std::vector<std::shared_ptr<IBatchStorage>> storages;
  if (!config.StorageBaseDir.empty())
    storages.push_back(std::make_shared<BatchStorage>(
        config.StorageBaseDir, config.StorageSizeLimitInBytes, config.DtoFormatter,
        std::make_shared<FileSystemFacade>(), config.LogAction));
  // Added in every case, so the composite has at least one storage, even without a directory.
  storages.push_back(std::make_shared<InMemoryBatchStorage>(config.InMemoryStorageBatchLimit));
  return std::make_shared<CompositeBatchStorage>(std::move(storages));
}

std::shared_ptr<IEventProcessor> DefaultContainer::CreateEventProcessor(
    const std::string& nameOfNameField) const {
  std::vector<std::shared_ptr<IEventProcessor>> chain;
  // The filter stands before enrichment, so a stopped event is not enriched, and while the stream
  // is switched off an unknown name reaches no lookup that throws.
  if (EventsConfiguration) {
    chain.push_back(
        std::make_shared<EligibilityFilter>(AmbientContext, EventStreamSettings, EventsConfiguration));
    chain.push_back(std::make_shared<EnrichEventProcessor>(AmbientContext, EventsConfiguration));
  }
  // Last, because enrichment throws when an event's own field differs from a defined one; here the
  // name only fills a gap. With neither configuration nor name the chain is empty and events pass
  // unchanged.
  if (!nameOfNameField.empty()) chain.push_back(std::make_shared<EventNameEventProcessor>(nameOfNameField));
  return std::make_shared<CompositeEventProcessor>(std::move(chain));
}

}  // namespace eventstream
