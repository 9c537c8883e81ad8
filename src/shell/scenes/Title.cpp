#include "shell/Title.h"

#include "analytics/DeltaDNAManager.h"
#include "backend/AuthenticatedServiceInitializer.h"
#include "data/PlayerPrefsManager.h"
#include "data/state/MapState.h"
#include "data/state/ProgramState.h"
#include "data/state/ProgressState.h"
#include "economy/IAdsManager.h"
#include "economy/IBonusManager.h"
#include "engine/Widgets.h"
#include "framework/IInternetConnectivity.h"
#include "fx/Music.h"
#include "fx/WindowFx.h"
#include "shell/IQueueManager.h"
#include "shell/MainManager.h"
#include "shell/StackableWindow.h"
#include "store/ICommandExecutor.h"

static const Register<Title> type;

namespace {

double SecondsSinceLaunch() {
  auto ms = [](const DateTime& time) { return Calendar::ToUtcMilliseconds(time, true); };
  return double(ms(Calendar::Local()) - ms(PlayerPrefsManager::state.startingTime)) / 1000;
}

}  // namespace

void Title::Bind(Fields& f) {
  f("loadingOb", loadingOb)("musicOff", musicOff)("soundOff", soundOff)("gpgsButton", gpgsButton);
  f("popInOut", popInOut)("play", play);
  f("Play", &Title::Play)("SoundOnOff", &Title::SoundOnOff)("MusicOnOff", &Title::MusicOnOff);
}

void Title::OnCreate() {
  if (!Instance.Claim(*this)) return;
  if (!PlayerPrefsManager::state.GDPRaccepted && gpgsButton) gpgsButton->SetActive(false);
}

void Title::OnStart() {
  if (Music::Instance) Music::Instance->StartOrStopSong();
}

// The settings window has the same switches.
void Title::OnUpdate() {
  musicOff->SetActive(!PlayerPrefsManager::state.settingsMusicOn);
  soundOff->SetActive(!PlayerPrefsManager::state.settingsSoundOn);
}

void Title::Init() {
  auto& prefs = PlayerPrefsManager::state;
  popInOut->Open();
  if (loadingOb) loadingOb->SetActive(false);
  if (gpgsButton) gpgsButton->SetActive(true);
  if (MainManager::Instance) MainManager::Instance->CheckEnableGameSparks();
  prefs.lastGameLoadingTime = float(SecondsSinceLaunch());
  Guard("the report of the loading time",
        [&] { DeltaDNAManager::EventSceneLoaded(prefs.lastGameLoadingTime); });
}

void Title::Play() {
  StackableWindow::ClickSound();
  play->interactable = false;
  popInOut->Close();
  if (progressState.worldLevelId == 0) mapState.firstTimePlayPlokieIntro = true;
  _queueManager->AddToQueue(QueueTab::DAILY_REWARD_CALENDAR, false);
  _adManager->CheckVideoAdRewardDayRefill();
  programState.scene = "Map";
  Scenes::Load("Map");
  StartWhatNeedsALogin();
}

// At once, or at the first login. Owned by the services themselves: the title is gone by then.
void Title::StartWhatNeedsALogin() {
  static constexpr auto SetupCommands = [](const std::string&) { LazySLV<ICommandExecutor>()->Init(); };
  static constexpr auto CollectBonuses = [](const std::string& userId) {
    LazySLV<IBonusManager>()->GetAndCollectBonuses(userId);
  };
  if (_internetConnectivity->IsOnline() && _loginService->IsAuthenticated()) {
    SetupCommands("");
    return CollectBonuses("");
  }
  using enum AuthenticationType;
  auto& logins = *_authenticatedServiceInitializer;
  logins.AddLoginListener({"SetupCommands", 1, {Always, SetupCommands}}, {FirstTimeLogin, UserChange});
  logins.AddLoginListener({"GetAndCollectBonuses", 1, {Always, CollectBonuses}},
                          {FirstTimeLogin, UserChange});
}

void Title::SoundOnOff() {
  PlayerPrefsManager::SetSettingsSound();
  StackableWindow::ClickSound();
}

void Title::MusicOnOff() {
  PlayerPrefsManager::SetSettingsMusic();
  StackableWindow::ClickSound();
  if (Music::Instance) Music::Instance->StartOrStopSong();
}
