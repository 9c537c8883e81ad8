// Prizes outside a purchase: granted, reported, and shown as cards in the reward popup. Whoever keeps a mark
// of the prize ("claimed") sets it and calls `GivePrize` inside one `Wallet::Together`.
//
//   rewards->GivePrize(ChaseRewardDataWrapper{config.prizes.gold, ChasePrizeType::Gold});
#pragma once

#include <optional>
#include <variant>
#include <vector>

#include "data/Goods.h"
#include "data/records/ChaseEvents.h"
#include "data/records/DailyRewards.h"
#include "data/records/DashEvents.h"
#include "data/records/ShopRewardJson.h"
#include "engine/Callback.h"

class UIRewardPopUp;

enum class PrizeType {
  PlokDailyCalendarReward,
  PlokDashTournamentReward,
  PlokChaseReward,
  PlokScoreReward,
  StoreGift,
};
enum class ChasePrizeType { Gold, Silver, Bronze };

// A day of the daily calendar.
struct RewardItemConfigWrapper {
  std::vector<RewardItemConfig> RewardItemConfigs;
};
// A day of the weekday calendar.
struct OldCalendarDataWrapper {
  ::RewardItem RewardItem;
};
// A placing in a dash.
struct DashRewardPrizeDataWrapper {
  int prizeIndex = 0, positionIndex = 0;
  std::optional<DashConfig::Prize> awardedPrize;
  Callback<> OnComplete;  // when the popup has been closed

  std::vector<RewardItemConfig> Goods() const;
};
// A medal of the chase. Its popup waits for its turn in the popup queue.
struct ChaseRewardDataWrapper {
  std::vector<ChaseConfig::Prize> Prizes;
  ChasePrizeType PrizeType = ChasePrizeType::Gold;
};
// The score chest of a won level.
struct ScorePrizeDataWrapper {
  int Life = 0, Row = 0, Star = 0, Col = 0, Undo = 0, Coins = 0;
  int LifeTime = 0;  // hours
  int Wild = 0;
  Callback<> OnClaimDone;  // when the popup has been closed; at once when there is nothing to show
};
// The coin store's free gift.
struct StoreGiftDataWrapper {
  std::vector<ShopRewardJson::FreeGift> skuData;
};

using IPrize = std::variant<RewardItemConfigWrapper, OldCalendarDataWrapper, DashRewardPrizeDataWrapper,
                            ChaseRewardDataWrapper, ScorePrizeDataWrapper, StoreGiftDataWrapper>;

class IRewardController {
 public:
  virtual ~IRewardController() = default;

  void GivePrize(const IPrize& prize) {
    GrantPrize(prize);
    ShowPrize(prize);
  }
  // Its two halves, for a prize that is the player's before there is a moment to show it.
  virtual void GrantPrize(const IPrize& prize) = 0;
  virtual void ShowPrize(const IPrize& prize) = 0;

  virtual void RegisterUIComponent(Ref<UIRewardPopUp> rewardPopUp) = 0;  // the latest is used
  Event<> PopUpOpened;                                                   // by the popup queue
};

// Goods without cards or report.
class IRewardItems {
 public:
  virtual ~IRewardItems() = default;
  virtual void RewardConfigItems(const std::vector<RewardItemConfig>& rewardConfigs) = 0;  // in one save
  // Not in use.
  void RewardConfigItem(const RewardItemConfig& rewardConfig) { RewardConfigItems({rewardConfig}); }
};
