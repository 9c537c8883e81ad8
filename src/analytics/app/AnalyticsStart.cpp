// Starts the analytics service and the attribution service, once a run, and hears what the latter has to say.
// Both components stand in UI/Main. Their keys are local settings.
#include "analytics/DeltaDNAManager.h"
#include "data/PlayerPrefsManager.h"
#include "engine/Component.h"
#include "engine/Device.h"
#include "framework/Debug.h"
#include "framework/ServiceLocator.h"
#include "platform/LocalSettings.h"
#include "platform/TelemetryKits.h"

// The component that AnalyticsStart starts by hand: it does nothing until Init is called, and it
// owns the callbacks of the attribution service.
class AppsFlyerTrackerCallbacks final : public Component {
 public:
  void Init() {
    // The analytics id becomes the customer id here only if that service is on and already
    // started, so Init has to follow the kit's Start. It is set ahead of Init and Start below.
    if (PlayerPrefsManager::state.enableDeltaDNA && _analytics->HasStarted())
      _attribution->SetCustomerUserId(_analytics->UserId());
    _attribution->Init(LocalSettings::Get("attribution.developerKey"),
                       LocalSettings::Get("attribution.storeId"),
                       {.conversionData = {*this, DeltaDNAManager::EventAppsFlyerAttribution},
                        .conversionFailed = {*this,
                                             [](const std::string& error) {
                                               LogWarning("Appsflyer communication failed : {}", error);
                                             }},
                        .linkGenerated = {*this, Device::OpenUrl}});
    _attribution->Start();
    _attribution->SetDebug(Debug::isDebugBuild);
  }

 private:
  LazySLV<IAnalyticsKit> _analytics;
  LazySLV<IAttributionKit> _attribution;
};

class AnalyticsStart final : public Component {
 public:
  void Bind(Fields& f) override { f("appsflyer", appsflyer); }

  // Does its work in one go: start the kit, copy what it knows into the gateway, then bring up
  // attribution.
  void OnCreate() override {
    auto& gateway = DeltaDNAManager::state;
    const auto kit = ServiceLocator::Find<IAnalyticsKit>();
    // The flag lives in the gateway's shared state, not in this component, so a second instance in
    // the same run stops here.
    if (!kit || gateway.initialized) return;
    // With the setting off, only the kit's Start is left out. The ids below are still read and
    // attribution still starts, just without a customer id.
    if (PlayerPrefsManager::state.enableDeltaDNA) {
      using enum IAnalyticsKit::Environment;
      kit->Start({.environmentKeyDev = LocalSettings::Get("analytics.devKey"),
                  .environmentKeyLive = LocalSettings::Get("analytics.liveKey"),
                  .collectUrl = LocalSettings::Get("analytics.collectUrl"),
                  .engageUrl = LocalSettings::Get("analytics.engageUrl"),
                  .useApplicationVersion = true,
                  .environment = Debug::isDebugBuild ? DEV : LIVE,
                  .debugLog = Debug::isDebugBuild});
    }
    gateway.userID = kit->UserId();
    gateway.countryCode = kit->CountryCode();
    gateway.initialized = true;
    appsflyer->Init();
    // These are the ids that the gateway already holds, handed in again now that `initialized` is
    // set.
    DeltaDNAManager::SetSegments(gateway.segmentIds);
  }

 private:
  Ref<AppsFlyerTrackerCallbacks> appsflyer;
};

static const Register<AppsFlyerTrackerCallbacks> callbacks;
static const Register<AnalyticsStart> start;
