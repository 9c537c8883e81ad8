// Gives the crash service its secrets, lets it report what nobody catches, and tells when the run before was
// short of memory. Stands in UI/Main.
#include "analytics/ITrackingSender.h"
#include "engine/Component.h"
#include "engine/Hardware.h"
#include "framework/ServiceLocator.h"
#include "platform/LocalSettings.h"
#include "platform/TelemetryKits.h"

// Looks up the crash kit at creation and talks to it from OnStart on, so the secrets are in place
// before the first question is put to it.
class CrashHandler final : public Component {
 public:
  void OnCreate() override {
    kit = ServiceLocator::Find<ICrashKit>();
    // The methods below use `kit` without a check, so without one the component must stay
    // disabled.
    SetEnabled(kit != nullptr);
    if (kit) SetProductionKeys();
  }
  void OnStart() override {
    ReportUnhandledExceptions();
    CheckLowMemoryCrash();
  }

  void SetProductionKeys() { SetKeys("crashes.androidProdKey", "crashes.iosProdKey"); }
  void SetDevelopmentKeys() { SetKeys("crashes.androidDevKey", "crashes.iosDevKey"); }

 private:
  // Both platforms' secrets are read and handed over together; no choice is made here.
  void SetKeys(const char* android, const char* ios) {
    kit->SetAppSecrets(LocalSettings::Get(android), LocalSettings::Get(ios));
  }
  void ReportUnhandledExceptions() { kit->ReportUnhandled(true, false); }
  // Asks two questions in turn, each answered through a callback: whether there was a memory
  // warning and, only if so, whether the run also crashed. Without a warning nothing follows, even
  // after a crash.
  void CheckLowMemoryCrash() {
    kit->HadLowMemoryWarning({*this, [this](bool warned) {
                                if (warned) kit->HasCrashed({*this, &CrashHandler::SendLowMemoryCrash});
                              }});
  }
  void SendLowMemoryCrash(bool crashed) {
    _trackingSender->SendErrorMessage(
        "low_memory_warning", {{"device_model", Device::Model()}, {"did_crash", crashed ? "True" : "False"}});
  }

  std::shared_ptr<ICrashKit> kit;
  LazySLV<ITrackingSender> _trackingSender;
};

static const Register<CrashHandler> type;
