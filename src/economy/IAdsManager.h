// Rewarded videos: whether they are offered, and which.
#pragma once

class IAdsManager {
 public:
  virtual ~IAdsManager() = default;
  virtual void Init() = 0;
  virtual void CheckVideoAdRewardDayRefill() = 0;

  // Players of the segments below this number get them; 10: everybody.
  virtual void SetAdsEnabledSegments(int segments) = 0;
  virtual void SetLifeExtraEnabled(bool enabled) = 0;
  virtual void SetLevelStartEnabled(bool enabled) = 0;
  virtual void SetTier1Enabled(bool enabled) = 0;
  virtual void SetTier2Enabled(bool enabled) = 0;
  virtual void SetTier3Enabled(bool enabled) = 0;
};
