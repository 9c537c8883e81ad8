// Builds an event stream from its settings. Both loops run from here on, until a facade disposes of them or
// their last holder is gone.
//   auto stream = DefaultContainer(config).Resolve();
#pragma once

#include "eventstream/EventStreamConfig.h"

namespace eventstream {

class DefaultContainer {
 public:
  explicit DefaultContainer(const EventStreamConfig& config);
  std::shared_ptr<IZkvEventStream> Resolve() const;  // a new facade over the one pipeline

  const std::shared_ptr<eventstream::EventsConfiguration> EventsConfiguration;
  const std::shared_ptr<eventstream::AmbientContext> AmbientContext;
  const eventstream::EventStreamHttpSettings EventStreamHttpSettings;
  const std::shared_ptr<IEventStreamHttpContentCreator> EventStreamHttpContentCreator;
  const std::shared_ptr<IZkvEventSender> EventSender;
  const std::shared_ptr<IUserIdProvider> UserIdProvider;
  const std::shared_ptr<IAuthorizedFlagProvider> AuthorizedFlagProvider;
  const std::shared_ptr<IBatchStorage> EventStorage;
  const std::shared_ptr<IBatchSender> BatchSender;
  const std::shared_ptr<IEventsBatcher> EventsBatcher;
  const std::shared_ptr<eventstream::EventStreamSettings> EventStreamSettings;
  const std::shared_ptr<IEventProcessor> EventProcessor;

 private:
  static std::shared_ptr<IBatchStorage> CreateBatchStorage(const EventStreamConfig& config);
  std::shared_ptr<IEventProcessor> CreateEventProcessor(const std::string& nameOfNameField) const;
};

}  // namespace eventstream
