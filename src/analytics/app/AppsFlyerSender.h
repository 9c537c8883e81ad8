// Passes the retention days on to the attribution service, and keeps them while the game is offline.
#pragma once

#include "analytics/ITrackingSender.h"
#include "framework/ServiceLocator.h"

class IAttributionKit;
class IInternetConnectivity;
class ITrackingSaves;

class IAppsFlyerSender {
 public:
  virtual ~IAppsFlyerSender() = default;
  virtual bool IsAppsFlyerEvent(const std::string& name) const = 0;
  // Ignores the others.
  virtual void SendAnalyticsMessage(const std::string& name, const TrackingData& data) = 0;
  virtual void SendStoredEvents() = 0;
};

class AppsFlyerSender final : public IAppsFlyerSender {
 public:
  bool IsAppsFlyerEvent(const std::string& name) const override {
    return name == "d2Retention" || name == "d7Retention";
  }
  void SendAnalyticsMessage(const std::string& name, const TrackingData& data) override;
  void SendStoredEvents() override;
  // For a developer's trials; not in use.
  static std::string AddDevTag(const std::string& name) { return "DEV_" + name; }

 private:
  void Send(const std::string& name, const TrackingData& data);

  LazySLV<IInternetConnectivity> _connectivity;
  LazySLV<ITrackingSaves> _trackingSaves;
  LazySLV<IAttributionKit> _kit;
};
