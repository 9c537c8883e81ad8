#include <cmath>

#include "board/GameControl.h"
#include "board/LifeStake.h"
#include "data/DataServerManager.h"
#include "data/PlayerPrefsManager.h"
#include "data/state/LevelState.h"
#include "data/state/LivesState.h"
#include "data/state/LooksState.h"
#include "data/state/ProgramState.h"
#include "economy/IAdsManager.h"
#include "engine/Engine.h"
#include "engine/Files.h"
#include "engine/Input.h"
#include "engine/Prefs.h"
#include "engine/Random.h"
#include "engine/Resources.h"
#include "engine/Time.h"
#include "events/IDashEventManager.h"
#include "framework/GeneralFunctions.h"
#include "map/Map.h"
#include "shell/Curtain.h"
#include "shell/IQueueManager.h"
#include "shell/MainManager.h"
#include "shell/PopupManager.h"
#include "shell/TabAndroidExitApp.h"
#include "shell/UIGenericPopUp.h"

void MainManager::OnUpdate() {
  programState.clockCounter -= Time::Delta();
  if (programState.clockCounter <= 0) {
    programState.clockCounter = 1;
    const std::int64_t before = programState.tmspInSeconds;
    programState.tmspInSeconds = GeneralFunctions::TimeStampToPlokTime();
    FollowClock(before);
    KeepUnlimitedLives();
  }
  TickLives();
  levelState.PlayingInTornament = LazySLV<IDashEventManager>()->PlayingInTournament();
  ShakeCamera();
  CheckAndroidBackButton();
  CheckUnload();
  CheckSaving();
}

// Once a run, and neither under the curtain nor into a level.
void MainManager::CheckSaving() {
  const bool covered = !Curtain::Instance || Curtain::Instance->ActiveAndEnabled();
  if (toldOfSaving || covered || programState.scene == "Game" || !windowsList.empty() ||
      !Files::TakeRefusal())
    return;
  toldOfSaving = true;
  PopupManager::Instance()->Open(PopupName::GenericPopUp,
                                 {UIGenericPopUpArg{"CANT_SAVE_HEAD", "CANT_SAVE_INFO", "OKAY"}});
}

// When the device's clock is set back, all that waits for a moment of it moves back too: nobody loses a life by it, or has
// to wait longer.
void MainManager::FollowClock(std::int64_t before) {
  const std::int64_t back = before - programState.tmspInSeconds;
  if (before == 0 || back <= 0) return;
  auto& prefs = PlayerPrefsManager::state;
  for (auto* moment : {&prefs.livesLastLifeRestoreTime, &livesState.livesNextLifeRestoreTime})
    if (*moment > 0) *moment = std::max<std::int64_t>(1, *moment - back);
  PlayerPrefsManager::SetLives();
}

// Unlimited lives were paid for. While the clock is behind the time that really passed in this run, their window
// is behind by as much, and it returns with the clock. A clock that is ahead moves nothing: the device may have slept.
void MainManager::KeepUnlimitedLives() {
  constexpr std::int64_t Rounding = 2;  // seconds
  const std::int64_t lag = std::llround(Time::Real()) + clockAtStart - programState.tmspInSeconds;
  const std::int64_t shift = std::max<std::int64_t>(lag, 0) - clockLag;
  if (std::abs(shift) <= Rounding) return;
  clockLag += shift;
  Prefs::SetString("livesClockLag", std::to_string(clockLag));
  auto& prefs = PlayerPrefsManager::state;
  if (prefs.livesInfiniteTo == 0) return;
  prefs.livesInfiniteFrom -= shift;
  prefs.livesInfiniteTo -= shift;
  PlayerPrefsManager::SetLives();
}

void MainManager::TickLives() {
  if (programState.scene != "Game") LifeStake::GiveBack();  // of a level that the last run never began
  auto& prefs = PlayerPrefsManager::state;
  const std::int64_t now = programState.tmspInSeconds;
  const bool infinite = prefs.livesInfiniteFrom < now && now < prefs.livesInfiniteTo;
  livesState.livesInfiniteRemainingTime = infinite ? prefs.livesInfiniteTo - now : 0;
  if (livesState.lives >= livesDefault()) return;
  livesState.livesNextLifeRemainingTime = livesState.livesNextLifeRestoreTime - now;
  if (livesState.livesNextLifeRemainingTime <= 0) SetLives(0, false);
}

void MainManager::ShakeCamera() {
  float& strength = looksState.shakeCamera;
  if (strength <= 0) return;
  auto& camera = Engine::Get().camera;
  camera = {(Chance().Range(0.0f, 2 * strength) - strength) * 0.1f,
            (Chance().Range(0.0f, strength) - 0.5f * strength) * 0.1f};
  strength = std::max(strength - 5 * Time::Delta(), 0.0f);
  if (strength == 0) camera = {};
}

void MainManager::CheckAndroidBackButton() {
  if (!Input::BackPressed() || (Curtain::Instance && Curtain::Instance->ActiveAndEnabled())) return;
  if (windowsList.empty()) {
    if (programState.scene == "Map" && Map::Instance) Map::Instance->OnQueryExit();
    if (programState.scene == "Game" && GameControl::Instance) GameControl::Instance->OnQueryExit();
    if (programState.scene == "Home" && TabAndroidExitApp::Instance) TabAndroidExitApp::Instance->Open();
    return;
  }
  for (auto& window : windowsList)
    if (auto exit = window.As<TabAndroidExitApp>()) return exit->Close();
  while (!windowsList.empty() && !windowsList.back()) windowsList.pop_back();
  if (!windowsList.empty()) windowsList.back()->RequestClosing();
}

// ---- Unloading what nobody uses

void MainManager::UnloadRequired() {
  programState.m_unloadRequired = true;
  programState.m_nextUnload = float(Time::Real()) + UNLOAD_DELTA_TIME;
  if (++programState.m_unloadCount < MAX_UNLOAD_COUNT) return;
  programState.m_nextUnload = 0;
  CheckUnload();
}

void MainManager::CheckUnload() {
  if (!programState.m_unloadRequired || float(Time::Real()) <= programState.m_nextUnload) return;
  programState.m_unloadRequired = false;
  programState.m_unloadCount = 0;
  Resources::UnloadUnused();
}

// ---- Pause and resume

void MainManager::OnPause(bool paused) {
  if (!Enabled()) return;
  programState.pausedApp = paused;
  if (paused) {
    programState.firstSession = false;
    return;
  }
  DataServerManager::Instance()->CheckForUpdate();
  LazySLV<IQueueManager>()->AddToQueue(QueueTab::DAILY_REWARD_CALENDAR, true);
  LazySLV<IAdsManager>()->CheckVideoAdRewardDayRefill();
}
