// The outside services that the game tells about itself: analytics, the engine's analytics, install
// attribution and crash reports. Their twins: LocalTelemetry.h. Callbacks come on the main thread, once, in a
// later frame.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/Callback.h"

// An event's typed parameters as a JSON object in their order, or "null". A kit asks when and on what thread
// it likes, so that writing them costs the frame nothing.
using KitParameters = std::function<std::string()>;

class IAnalyticsKit {
 public:
  enum class Environment { DEV, LIVE };
  struct Configuration {
    std::string environmentKeyDev, environmentKeyLive, collectUrl, engageUrl;  // never logged
    bool useApplicationVersion = false;
    Environment environment = Environment::LIVE;
    bool debugLog = false;
  };

  virtual ~IAnalyticsKit() = default;
  virtual void Start(const Configuration& configuration) = 0;
  virtual bool HasStarted() const = 0;
  virtual std::string UserId() const = 0;  // empty before the start
  virtual std::string CountryCode() const = 0;
  virtual void Record(std::string name, KitParameters parameters) = 0;  // any thread, also before the start
};

class IEngineAnalyticsKit {
 public:
  virtual ~IEngineAnalyticsKit() = default;
  virtual void CustomEvent(std::string name, KitParameters data) = 0;
  virtual void ScreenVisit(std::string screenName, KitParameters data) = 0;
  virtual void StoreItemClick(std::string storeType, std::string itemId) = 0;
};

class IAttributionKit {
 public:
  struct Receiver {
    Callback<const std::string&> conversionData;  // a JSON object: how the player came to the game
    Callback<const std::string&> conversionFailed, linkGenerated;
  };

  virtual ~IAttributionKit() = default;
  virtual std::string InstallId() = 0;
  virtual void SetCustomerUserId(const std::string& id) = 0;
  virtual void Init(const std::string& developerKey, const std::string& storeId, Receiver receiver) = 0;
  virtual void Start() = 0;
  virtual void SetDebug(bool debug) = 0;
  virtual void SendInAppEvent(std::string name, KitParameters data) = 0;
};

class ICrashKit {
 public:
  virtual ~ICrashKit() = default;
  virtual void SetAppSecrets(const std::string& android, const std::string& ios) = 0;
  virtual void ReportUnhandled(bool enabled, bool withAttachments) = 0;
  // Both are about the run before this one.
  virtual void HadLowMemoryWarning(Callback<bool> answer) = 0;
  virtual void HasCrashed(Callback<bool> answer) = 0;
};
