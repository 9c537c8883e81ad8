// Turns each kind of prize into goods, a report and cards, and hands the cards to the reward popup, which it
// makes at the first need. Without a popup the prize is granted all the same.
#pragma once

#include "economy/IRewardController.h"

class RewardController final : public IRewardController {
 public:
  void GrantPrize(const IPrize& prize) override;
  void ShowPrize(const IPrize& prize) override;
  void RegisterUIComponent(Ref<UIRewardPopUp> rewardPopUp) override { RewardPopUp = rewardPopUp; }

  Ref<UIRewardPopUp> RewardPopUp;
};

class RewardItems final : public IRewardItems {
 public:
  void RewardConfigItems(const std::vector<RewardItemConfig>& rewardConfigs) override;
};
