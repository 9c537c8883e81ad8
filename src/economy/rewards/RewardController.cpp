#include "economy/rewards/RewardController.h"

#include "data/Wallet.h"
#include "economy/rewards/UIRewardPopUp.h"
#include "engine/Resources.h"
#include "framework/HybridDebug.h"
#include "shell/MainManager.h"

namespace {

// What a prize comes to. Its goods stand in the order of their cards.
struct Contents {
  std::vector<RewardItemConfig> goods;
  std::string report;
  bool timeOut = true;
};

Contents ContentsOf(const RewardItemConfigWrapper& day) { return {day.RewardItemConfigs}; }

Contents ContentsOf(const OldCalendarDataWrapper& day) {
  const RewardItem& item = day.RewardItem;
  return {{{Sku::Coins, item.coins},
           {Sku::SingleLife, item.life},
           {Sku::RowBoosts, item.row},
           {Sku::StarBoosts, item.star},
           {Sku::ColumnBoosts, item.col},
           {Sku::UndoBoosts, item.undo}}};
}

Contents ContentsOf(const DashRewardPrizeDataWrapper& placing) {
  return {placing.Goods(), "PLOK_DASH_REWARD"};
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

std::vector<RewardItemConfig> DashRewardPrizeDataWrapper::Goods() const {
  std::vector<RewardItemConfig> goods;
  if (awardedPrize)
    for (auto& entry : awardedPrize->skus) goods.push_back({Sku(entry.skuId), entry.skuData.amount});
  return goods;
}

void RewardController::GrantPrize(const IPrize& prize) {
  const Contents contents = Unpack(prize);
  Wallet::Grant(contents.goods, contents.report, contents.timeOut);
}

void RewardController::ShowPrize(const IPrize& prize) {
  auto* chest = std::get_if<ScorePrizeDataWrapper>(&prize);
  auto* placing = std::get_if<DashRewardPrizeDataWrapper>(&prize);
  if (!RewardPopUp && MainManager::Instance && MainManager::Instance->popupParent)
    Instantiate(LoadTemplate("UI/UIRewardPopUp"), MainManager::Instance->popupParent);  // it registers itself
  if (!RewardPopUp) {
    if (chest) chest->OnClaimDone();
    if (placing) placing->OnComplete();
    return;
  }
  auto cards = CardItem::CardsOf(Unpack(prize).goods);
  if (chest)
    RewardPopUp->OpenScoreReward(cards, chest->OnClaimDone);
  else if (placing)
    RewardPopUp->OpenPlokDashReward(*placing, cards);
  else if (auto* medal = std::get_if<ChaseRewardDataWrapper>(&prize))
    RewardPopUp->OpenChaseReward(cards, medal->PrizeType);
  else if (std::holds_alternative<StoreGiftDataWrapper>(prize))
    RewardPopUp->OpenShopReward(cards);
  else
    RewardPopUp->OpenCalendarReward(cards);
}

void RewardItems::RewardConfigItems(const std::vector<RewardItemConfig>& rewardConfigs) {
  for (auto [sku, amount] : rewardConfigs)
    if (!Wallet::Find(sku))
      HybridDebug::Log(DebugLogType::Error, "Invalid reward sku {}",
                       EnumName(sku).empty() ? std::to_string(int(sku)) : std::string(EnumName(sku)));
  Wallet::Grant(rewardConfigs);
}
