// Rewarded videos: whether they are offered, and which. Whoever shows one grants the reward.
#pragma once

#include "engine/Callback.h"

class IAdsManager {
 public:
  virtual ~IAdsManager() = default;
  virtual void Init() = 0;
  virtual void CheckVideoAdRewardDayRefill() = 0;

  virtual bool IsLifeExtraAdReady() = 0;
  virtual bool IsCoinOfferAdReady() = 0;
  // False: no video starts, and nothing is called back. Else `watched` hears once whether it was seen to its
  // end.
  virtual bool ShowLifeExtraAd(Callback<bool> watched) = 0;
  virtual bool ShowLevelStartAd(Callback<bool> watched) = 0;
  virtual bool ShowCoinOfferAd(Callback<bool> watched) = 0;

  // Players of the segments below this number get them; 10: everybody.
  virtual void SetAdsEnabledSegments(int segments) = 0;
  virtual void SetLifeExtraEnabled(bool enabled) = 0;
  virtual void SetLevelStartEnabled(bool enabled) = 0;
  virtual void SetTier1Enabled(bool enabled) = 0;
  virtual void SetTier2Enabled(bool enabled) = 0;
  virtual void SetTier3Enabled(bool enabled) = 0;
};
