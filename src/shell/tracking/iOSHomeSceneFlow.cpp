#include "shell/tracking/iOSHomeSceneFlow.h"

#include "data/PlayerPrefsManager.h"
#include "data/state/ProgramState.h"
#include "shell/tracking/iOSTrackingService.h"

static const Register<iOSHomeSceneFlow> type;

void iOSHomeSceneFlow::Bind(Fields& f) { f("PopUpMessage", PopUpMessage); }

Routine iOSHomeSceneFlow::AskWhenConsentsAreDone() {
  if (!_tracking->HasPrompt()) co_return;
  co_await Until(
      [] { return PlayerPrefsManager::state.CCPAdisplayed || PlayerPrefsManager::ShowIDFAPopUp(); });
  const std::string stored = PlayerPrefsManager::IDFAStatus();
  trackingService->CheckIDFAStatus(PopUpMessage);
  if (programState.scene == SceneName::Home &&
      (stored.empty() || stored == EnumName(TrackingStatus::NOT_DETERMINED)))
    trackingService->DisplayUITrackingPopUp();
}
