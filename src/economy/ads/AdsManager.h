// The game's only way to the video service: decides whether this player gets videos, shows one at a time, and
// renews the day's allowance of free lives.
#pragma once

#include <memory>

#include "economy/IAdsManager.h"
#include "platform/RewardedVideos.h"

class AdsManager final : public IAdsManager, public Tracked {
 public:
  static constexpr const char *LIFE_EXTRA_ID = "lifeExtra", *LEVEL_START_ID = "levelStart",
                              *COIN_OFFER_VIDEO = "coinOfferVideo";

  explicit AdsManager(std::shared_ptr<IRewardedVideos> videos) : _videos(std::move(videos)) {}

  void Init() override;
  void CheckVideoAdRewardDayRefill() override;

  bool IsLifeExtraAdReady() override { return IsAdReady(LIFE_EXTRA_ID); }
  bool IsCoinOfferAdReady() override { return IsAdReady(COIN_OFFER_VIDEO); }
  bool ShowLifeExtraAd(Callback<bool> watched) override;
  bool ShowLevelStartAd(Callback<bool> watched) override;
  bool ShowCoinOfferAd(Callback<bool> watched) override;

  void SetAdsEnabledSegments(int segments) override;
  void SetLifeExtraEnabled(bool enabled) override { LifeExtraEnabled = enabled; }
  void SetLevelStartEnabled(bool enabled) override { LevelStartEnabled = enabled; }
  void SetTier1Enabled(bool enabled) override { Tier1Enabled = enabled; }
  void SetTier2Enabled(bool enabled) override { Tier2Enabled = enabled; }
  void SetTier3Enabled(bool enabled) override { Tier3Enabled = enabled; }

  static bool IsTestMode();
  bool IsLifeExtraAdActive() const { return adsEnabled() && LifeExtraEnabled; }    // not in use
  bool IsLevelStartAdActive() const { return adsEnabled() && LevelStartEnabled; }  // not in use

  bool LifeExtraEnabled = true, LevelStartEnabled = true;
  bool Tier1Enabled = true, Tier2Enabled = true, Tier3Enabled = true;  // only kept

 private:
  bool adsEnabled() const;
  bool IsAdReady(const char* placement) const;
  bool ShowAd(Callback<bool> watched, const char* placement);
  void HandleShowResult(ShowResult result);

  std::shared_ptr<IRewardedVideos> _videos;
  int adsEnabledSegments = 10;
  Callback<bool> _callback;  // of the video that is running
  bool initialised = false;
};
