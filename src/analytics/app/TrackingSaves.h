// The attribution events of times without a network, kept by their names in the preferences.
#pragma once

#include <optional>

#include "analytics/ITrackingSender.h"

struct StoredAnalyticsMessage {
  std::string messageName;
  TrackingData data;  // doesn't outlive the run
  void Bind(auto& f) { f("messageName", messageName); }
};

struct StoredMessages {
  std::vector<StoredAnalyticsMessage> messages;
  void Bind(auto& f) { f("messages", messages); }
};

class ITrackingSaves {
 public:
  virtual ~ITrackingSaves() = default;
  virtual const std::vector<StoredAnalyticsMessage>& GetStoredAnalytics() = 0;
  virtual void StoreAnalyticsMessage(StoredAnalyticsMessage message) = 0;  // dropped when 50 are held
  virtual void ClearStoredMessages() = 0;
};

class TrackingSaves final : public ITrackingSaves {
 public:
  const std::vector<StoredAnalyticsMessage>& GetStoredAnalytics() override { return Messages(); }
  void StoreAnalyticsMessage(StoredAnalyticsMessage message) override;
  void ClearStoredMessages() override;

 private:
  std::vector<StoredAnalyticsMessage>& Messages();
  void SaveAnalytics();

  std::optional<StoredMessages> _storedAnalytics;  // from the first use on
};
