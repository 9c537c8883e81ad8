// The settings of one event stream, for DefaultContainer.
#pragma once

#include "eventstream/ZkvEventStream.h"
#include "eventstream/sending/HttpEventSender.h"

namespace eventstream {

struct EventStreamConfig {
  std::shared_ptr<IDtoFormatter> DtoFormatter;
  std::shared_ptr<eventstream::EventsConfiguration> EventsConfiguration;  // none: no sampling, no enrichment
  std::string Endpoint, AuthEndpoint;
  double DispatchFlushDelayInSeconds = 10;
  int DispatchMaxQueueSize = 10;                                       // events of a full batch
  std::shared_ptr<IEventStreamHttpContentCreator> HttpContentCreator;  // none: a form
  std::shared_ptr<IHttpService> HttpService, AuthHttpService;
  std::function<std::string()> UserIdSource;  // both are needed, and are called from several threads
  std::function<bool()> AuthorizedFlagSource;
  std::string StorageBaseDir;  // empty: batches are kept in memory only
  std::int64_t StorageSizeLimitInBytes = 32 << 20;
  std::chrono::milliseconds BatchSenderWakeupPeriod = std::chrono::seconds(10);
  eventstream::LogAction LogAction;
  std::string NameOfNameField;  // empty: the name becomes no field
  int InMemoryStorageBatchLimit = 100;

  // In place of the parts that would be built.
  std::shared_ptr<IZkvEventSender> EventSender;
  std::shared_ptr<IBatchStorage> EventStorage;
  std::shared_ptr<IBatchSender> BatchSender;
  std::shared_ptr<IEventsBatcher> EventsBatcher;
  std::shared_ptr<IEventProcessor> EventProcessor;
  std::shared_ptr<IBatchSendStrategy> BatchSendStrategy;
};

}  // namespace eventstream
