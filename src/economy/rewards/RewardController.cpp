#include "economy/rewards/RewardController.h"

#include "data/Wallet.h"
#include "framework/HybridDebug.h"

namespace {

// What a prize comes to. Its goods stand in the order of their cards.
struct Contents {
  std::vector<RewardItemConfig> goods;
  std::string report;
  bool timeOut = true;
};

Contents ContentsOf(const RewardItemConfigWrapper& day) { return {day.RewardItemConfigs, ""}; }

Contents ContentsOf(const OldCalendarDataWrapper& day) {
  const RewardItem& item = day.RewardItem;
  return {{{Sku::Coins, item.coins},
           {Sku::RowBoosts, item.row},
           {Sku::StarBoosts, item.star},
           {Sku::ColumnBoosts, item.col},
           {Sku::UndoBoosts, item.undo},
           {Sku::SingleLife, item.life}},
          "DAILY_REWARD"};
}

Contents ContentsOf(const DashRewardPrizeDataWrapper& placing) {
  Contents contents{.report = "PLOK_DASH_REWARD"};
  if (placing.awardedPrize)
    for (auto& entry : placing.awardedPrize->skus)
      contents.goods.push_back({Sku(entry.skuId), entry.skuData.amount});
  return contents;
}

Contents ContentsOf(const ChaseRewardDataWrapper& medal) {
  Contents contents;
  for (auto& entry : medal.Prizes) contents.goods.push_back({Sku(entry.SkuId), entry.SkuData.amount});
  return contents;
}

Contents ContentsOf(const ScorePrizeDataWrapper& chest) {
  return {{{Sku::UndoBoosts, chest.Undo},
           {Sku::RowBoosts, chest.Row},
           {Sku::StarBoosts, chest.Star},
           {Sku::WildBrick, chest.Wild},
           {Sku::ColumnBoosts, chest.Col},
           {Sku::SingleLife, chest.Life},
           {Sku::UnlimitedLives, chest.LifeTime},
           {Sku::Coins, chest.Coins}},
          "SCORE_REWARD",
          false};
}

Contents ContentsOf(const StoreGiftDataWrapper& gift) {
  Contents contents{.report = "STORE_GIFT_CLAIM"};
  for (auto& entry : gift.skuData) contents.goods.push_back({Sku(entry.skuId), entry.skuData.amount});
  return contents;
}

Contents Unpack(const IPrize& prize) {
  return std::visit([](auto& kind) { return ContentsOf(kind); }, prize);
}

}  // namespace

void RewardController::GrantPrize(const IPrize& prize) {
  const Contents contents = Unpack(prize);
  Wallet::Grant(contents.goods, contents.report, contents.timeOut);
}

void RewardController::ShowPrize(const IPrize& prize) {
  if (auto* chest = std::get_if<ScorePrizeDataWrapper>(&prize)) chest->OnClaimDone();
  if (auto* placing = std::get_if<DashRewardPrizeDataWrapper>(&prize)) placing->OnComplete();
}

void RewardItems::RewardConfigItems(const std::vector<RewardItemConfig>& rewardConfigs) {
  for (auto [sku, amount] : rewardConfigs)
    if (!Wallet::Find(sku))
      HybridDebug::Log(DebugLogType::Error, "Invalid reward sku {}",
                       EnumName(sku).empty() ? std::to_string(int(sku)) : std::string(EnumName(sku)));
  Wallet::Grant(rewardConfigs);
}
