#include "economy/ads/AdsManager.h"

#include "data/PlayerPrefsManager.h"
#include "data/state/ProgramState.h"
#include "framework/Debug.h"
#include "framework/GeneralFunctions.h"
#include "framework/HybridDebug.h"
#include "platform/LocalSettings.h"

bool AdsManager::adsEnabled() const { return PlayerPrefsManager::state.segment < adsEnabledSegments; }

bool AdsManager::IsTestMode() { return Debug::isDebugBuild; }

void AdsManager::Init() {
  if (!adsEnabled() || std::exchange(initialised, true)) return;
  if (_videos->IsSupported())
    _videos->Initialize(LocalSettings::Get("ads.gameId"), IsTestMode());
  else
    HybridDebug::Log(DebugLogType::Warning, "AD MANAGER: Advertisement is not supported");
}

void AdsManager::SetAdsEnabledSegments(int segments) {
  adsEnabledSegments = segments;
  Init();
}

// A day that lies ahead was stored by a wrong clock: it counts as today.
void AdsManager::CheckVideoAdRewardDayRefill() {
  const int today = GeneralFunctions::TimeStampToDays(), stored = PlayerPrefsManager::state.videoAdDay;
  if (stored != today) PlayerPrefsManager::SetVideoAdRewardDay(today, stored < today);
}

// ---- Showing

bool AdsManager::IsAdReady(const char* placement) const {
  return _videos->IsInitialized() && _videos->IsReady(placement);
}

bool AdsManager::ShowLifeExtraAd(Callback<bool> watched) {
  return LifeExtraEnabled && ShowAd(std::move(watched), LIFE_EXTRA_ID);
}
bool AdsManager::ShowLevelStartAd(Callback<bool> watched) {
  return LevelStartEnabled && ShowAd(std::move(watched), LEVEL_START_ID);
}
bool AdsManager::ShowCoinOfferAd(Callback<bool> watched) {
  return ShowAd(std::move(watched), COIN_OFFER_VIDEO);
}

bool AdsManager::ShowAd(Callback<bool> watched, const char* placement) {
  if (!adsEnabled() || _callback || !IsAdReady(placement)) return false;
  _callback = std::move(watched);
  programState.watchesFilm = true;
  _videos->Show(placement, Callback<ShowResult>(*this, &AdsManager::HandleShowResult));
  return true;
}

void AdsManager::HandleShowResult(ShowResult result) {
  if (result == ShowResult::Failed)
    HybridDebug::Log(DebugLogType::Warning, "AD MANAGER: A AD failed to be shown.");
  else if (result == ShowResult::Skipped)
    HybridDebug::Log(DebugLogType::Log, "AD MANAGER: A AD was skipped before reaching the end.");
  else if (result == ShowResult::Finished)
    HybridDebug::Log(DebugLogType::Log, "AD MANAGER: A AD was successfully shown.");
  else
    HybridDebug::Log(DebugLogType::Error, "AD MANAGER: Ad result of type {} not found", int(result));
  programState.watchesFilm = false;  // before its answer, which may begin the next one
  std::exchange(_callback, {})(result == ShowResult::Finished);
}
