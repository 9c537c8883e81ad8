// Stamps the game's events with name and time, takes out what the stream doesn't carry, and drops them all
// while the server's flag is off.
#pragma once

#include "analytics/IEventStreamService.h"
#include "data/PlokConfigurations.h"

namespace eventstream {
class IZkvEventStream;
}

class EventStreamService final : public IEventStreamService {
 public:
  explicit EventStreamService(std::shared_ptr<eventstream::IZkvEventStream> stream)
      : _eventStream(std::move(stream)) {}

  void SendAsync(const std::string& eventName, std::function<JsonValue()> data) override;
  void SendStoredEvents() override;

 private:
  std::shared_ptr<eventstream::IZkvEventStream> _eventStream;
  PlokConfigurations _plokConfigurations;
};
