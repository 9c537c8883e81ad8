#include "shell/iOSTracking.h"

#include "analytics/DeltaDNAManager.h"
#include "data/PlayerPrefsManager.h"
#include "data/state/ProgramState.h"
#include "engine/Device.h"
#include "engine/Text.h"
#include "shell/PopupManager.h"

static const Register<iOSTrackingPopUp> popupType;
static const Register<iOSHomeSceneFlow> flowType;

using Prefs_ = PlayerPrefsManager;

namespace {
std::string NameOf(TrackingStatus status) { return std::string(EnumName(status)); }
}  // namespace

// The player may have changed his mind in the system's settings.
void iOSTrackingService::CheckIDFAStatus(const std::string& message) {
  iOSNativePopUpMessage = message;
  _status = Prefs_::IDFAStatus();
  _idfa = Prefs_::IDFA();
  if (_status.empty()) Prefs_::SetIDFAStatus(_status = NameOf(TrackingStatus::NOT_DETERMINED));
  if (_status == NameOf(TrackingStatus::AUTHORIZED) || _tracking->Status() != TrackingStatus::AUTHORIZED) return;
  _status = NameOf(TrackingStatus::AUTHORIZED);
  _idfa = _tracking->AdvertisingIdentifier();
  UpdateIDFAStatus();
  LogEvent(true, TrackingConsentType::Setting);
}

void iOSTrackingService::DisplayUITrackingPopUp() {
  const int shown = Prefs_::TrackingPopUpNumber();
  if (shown >= MostPopUps) return;
  Prefs_::SetIDFAShowPopUp(1);
  PopupManager::Instance()->Open(PopupName::iOSTrackingPopUp);
  Prefs_::SetTrackingPopUp(shown + 1);
}

void iOSTrackingService::PopUpClosed() {
  if (Prefs_::TrackingPopUpNumber() == MostPopUps && _status == NameOf(TrackingStatus::NOT_DETERMINED))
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
  Prefs_::SetIDFAStatus(_status);
  Prefs_::SetIDFA(_idfa);
}

Routine iOSTrackingService::LogAndSaveEvents() {
  co_await Seconds(10);
  co_await Until([] { return Scenes::ActiveName() == "Home" || Scenes::ActiveName() == "Map"; });
  UpdateIDFAStatus();
  LogEvent(_tracking->Status() == TrackingStatus::AUTHORIZED, TrackingConsentType::ApplePopUp);
}

void iOSTrackingService::LogEvent(bool trackingEnabled, TrackingConsentType consentType) {
  DeltaDNAManager::iOSTrackingEnabled(trackingEnabled, iOSNativePopUpMessage, std::string(EnumName(consentType)));
}

// ---- The popup

void iOSTrackingPopUp::Bind(Fields& f) {
  UIPopupWindow::Bind(f);
  f("_showPassButton", _showPassButton)("passButton", passButton)("privacyPolicyText", privacyPolicyText);
  f("ApproveButtonPressed", &iOSTrackingPopUp::ApproveButtonPressed);
}

void iOSTrackingPopUp::OnCreate() {
  if (!_showPassButton && passButton) passButton->SetActive(false);
}

void iOSTrackingPopUp::ApproveButtonPressed() {
  if (_trackingService->ShouldShowNativeTrackingPopUp()) _trackingService->RequestTracking();
  CloseX();
}

void iOSTrackingPopUp::Close() {
  UIPopupWindow::Close();
  _trackingService->PopUpClosed();
}

void iOSTrackingPopUp::OnClick(const Touch& touch) {
  if (auto link = privacyPolicyText->LinkAt(touch.world); !link.empty()) Device::OpenUrl(link);
}

// ---- The first scene

void iOSHomeSceneFlow::Bind(Fields& f) { f("PopUpMessage", PopUpMessage); }

Routine iOSHomeSceneFlow::AskWhenConsentsAreDone() {
  if (!_tracking->HasPrompt()) co_return;
  co_await Until([] { return PlayerPrefsManager::state.CCPAdisplayed || PlayerPrefsManager::ShowIDFAPopUp(); });
  const std::string stored = PlayerPrefsManager::IDFAStatus();
  trackingService->CheckIDFAStatus(PopUpMessage);
  if (programState.scene == "Home" && (stored.empty() || stored == NameOf(TrackingStatus::NOT_DETERMINED)))
    trackingService->DisplayUITrackingPopUp();
}
