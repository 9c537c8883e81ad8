// Twins of the telemetry kits that send nothing anywhere: each writes lines of JSON to its file in
// "Analytics" of the data folder. They need no keys, and keep none.
#pragma once

#include "platform/LineFile.h"
#include "platform/TelemetryKits.h"

class LocalAnalyticsKit final : public IAnalyticsKit {
 public:
  void Start(const Configuration& configuration) override;
  bool HasStarted() const override { return !userId.empty(); }
  std::string UserId() const override { return userId; }
  std::string CountryCode() const override;
  void Record(std::string name, KitParameters parameters) override;

 private:
  std::string userId;
  LineFile file{"Analytics/events.log"};
};

class LocalEngineAnalyticsKit final : public IEngineAnalyticsKit {
 public:
  void CustomEvent(std::string name, KitParameters data) override;
  void ScreenVisit(std::string screenName, KitParameters data) override;
  void StoreItemClick(std::string storeType, std::string itemId) override;

 private:
  LineFile file{"Analytics/engine.log"};
};

// Every installation is an organic one, and is told so once.
class LocalAttributionKit final : public IAttributionKit, public Tracked {
 public:
  std::string InstallId() override;
  void SetCustomerUserId(const std::string& id) override { customer = id; }
  void Init(const std::string&, const std::string&, Receiver given) override { receiver = std::move(given); }
  void Start() override;
  void SetDebug(bool) override {}  // it writes down everything as it is
  void SendInAppEvent(std::string name, KitParameters data) override;

 private:
  std::string customer;
  Receiver receiver;
  LineFile file{"Analytics/attribution.log"};
};

// A run leaves a marker that only a clean end removes. Desktops don't warn of low memory.
class LocalCrashKit final : public ICrashKit {
 public:
  LocalCrashKit();
  ~LocalCrashKit() override;
  void SetAppSecrets(const std::string&, const std::string&) override {}
  void ReportUnhandled(bool enabled, bool withAttachments) override;
  void HadLowMemoryWarning(Callback<bool> answer) override;
  void HasCrashed(Callback<bool> answer) override;

 private:
  [[noreturn]] static void LastWords();

  const std::string marker;
  const bool crashed;
  LineFile file{"Analytics/crashes.log"};
};
