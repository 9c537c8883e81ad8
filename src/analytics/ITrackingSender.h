// Takes app events to the event stream and the attribution service. The map asks it at each start to send
// what was kept while the game was offline. Main thread.
#pragma once

#include <string>
#include <utility>
#include <vector>

using TrackingData = std::vector<std::pair<std::string, std::string>>;  // in their order

class ITrackingSender {
 public:
  virtual ~ITrackingSender() = default;
  virtual void SendAnalyticsMessage(const std::string& name, const TrackingData& data) = 0;
  virtual void SendErrorMessage(const std::string& name, const TrackingData& data) = 0;
  virtual void SendStoredEvents() = 0;
};
