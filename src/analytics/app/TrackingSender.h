// Sends every app event to the event stream.
#pragma once

#include "analytics/ITrackingSender.h"

class TrackingSender final : public ITrackingSender {
 public:
  void SendAnalyticsMessage(const std::string& name, const TrackingData& data) override;
  void SendErrorMessage(const std::string& name, const TrackingData& data) override;
  void SendStoredEvents() override {}
};
