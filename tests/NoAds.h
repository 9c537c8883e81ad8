// Answers where there are no videos; a test overrides what it listens to.
#pragma once

#include "economy/IAdsManager.h"

class NoAds : public IAdsManager {
 public:
  void Init() override {}
  void CheckVideoAdRewardDayRefill() override {}
  bool IsLifeExtraAdReady() override { return false; }
  bool IsCoinOfferAdReady() override { return false; }
  bool ShowLifeExtraAd(Callback<bool>) override { return false; }
  bool ShowLevelStartAd(Callback<bool>) override { return false; }
  bool ShowCoinOfferAd(Callback<bool>) override { return false; }
  void SetAdsEnabledSegments(int) override {}
  void SetLifeExtraEnabled(bool) override {}
  void SetLevelStartEnabled(bool) override {}
  void SetTier1Enabled(bool) override {}
  void SetTier2Enabled(bool) override {}
  void SetTier3Enabled(bool) override {}
};
