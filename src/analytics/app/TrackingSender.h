// Sends every app event to the event stream, and shows it to the attribution service's forwarder.
#pragma once

#include <memory>

#include "analytics/ITrackingSender.h"

class IAppsFlyerSender;
class JsonValue;

JsonValue AsJson(const TrackingData& data);

class TrackingSender final : public ITrackingSender {
 public:
  explicit TrackingSender(std::shared_ptr<IAppsFlyerSender> forwarder)
      : _appsFlyerSender(std::move(forwarder)) {}

  void SendAnalyticsMessage(const std::string& name, const TrackingData& data) override;
  // Only logs that it doesn't.
  void SendErrorMessage(const std::string& name, const TrackingData& data) override;
  void SendStoredEvents() override;

 private:
  std::shared_ptr<IAppsFlyerSender> _appsFlyerSender;
};
