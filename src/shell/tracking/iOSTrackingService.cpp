#include "shell/tracking/iOSTrackingService.h"

#include "analytics/DeltaDNAManager.h"
#include "data/PlayerPrefsManager.h"
#include "data/state/ProgramState.h"
#include "shell/PopupManager.h"

namespace {
std::string NameOf(TrackingStatus status) { return std::string(EnumName(status)); }
}  // namespace

// The player may have changed his mind in the system's settings.
void iOSTrackingService::CheckIDFAStatus(const std::string& message) {
  iOSNativePopUpMessage = message;
  _status = PlayerPrefsManager::IDFAStatus();
  _idfa = PlayerPrefsManager::IDFA();
  if (_status.empty()) PlayerPrefsManager::SetIDFAStatus(_status = NameOf(TrackingStatus::NOT_DETERMINED));
  if (_status == NameOf(TrackingStatus::AUTHORIZED) || _tracking->Status() != TrackingStatus::AUTHORIZED)
    return;
  _status = NameOf(TrackingStatus::AUTHORIZED);
  _idfa = _tracking->AdvertisingIdentifier();
  UpdateIDFAStatus();
  LogEvent(true, TrackingConsentType::Setting);
}

void iOSTrackingService::DisplayUITrackingPopUp() {
  const int shown = PlayerPrefsManager::TrackingPopUpNumber();
  if (shown >= MostPopUps) return;
  PlayerPrefsManager::SetIDFAShowPopUp(1);
  PopupManager::Instance()->Open(PopupName::iOSTrackingPopUp);
  PlayerPrefsManager::SetTrackingPopUp(shown + 1);
}

void iOSTrackingService::PopUpClosed() {
  if (PlayerPrefsManager::TrackingPopUpNumber() == MostPopUps &&
      _status == NameOf(TrackingStatus::NOT_DETERMINED))
    RequestTracking();
  else
    LogEvent(false, TrackingConsentType::ZandrimaPopUp);
}

bool iOSTrackingService::ShouldShowNativeTrackingPopUp() const {
  return _tracking->HasPrompt() && _tracking->Status() == TrackingStatus::NOT_DETERMINED;
}

void iOSTrackingService::RequestTracking() {
  if (std::exchange(_requested, true)) return;  // approving and closing both ask
  _tracking->RequestAuthorization([self = Ref<iOSTrackingService>(*this)](TrackingStatus status) {
    if (self) self->OnAuthorizationRequestDone(status);
  });
}

void iOSTrackingService::OnAuthorizationRequestDone(TrackingStatus status) {
  _requested = false;
  _idfa = _tracking->AdvertisingIdentifier();
  _status = NameOf(status);
  coroutineExecutor->Run(LogAndSaveEvents());
}

void iOSTrackingService::UpdateIDFAStatus() {
  PlayerPrefsManager::SetIDFAStatus(_status);
  PlayerPrefsManager::SetIDFA(_idfa);
}

Routine iOSTrackingService::LogAndSaveEvents() {
  co_await Seconds(10);
  co_await Until(
      [] { return Scenes::ActiveName() == SceneName::Home || Scenes::ActiveName() == SceneName::Map; });
  UpdateIDFAStatus();
  LogEvent(_tracking->Status() == TrackingStatus::AUTHORIZED, TrackingConsentType::ApplePopUp);
}

void iOSTrackingService::LogEvent(bool trackingEnabled, TrackingConsentType consentType) {
  DeltaDNAManager::iOSTrackingEnabled(trackingEnabled, iOSNativePopUpMessage,
                                      std::string(EnumName(consentType)));
}
