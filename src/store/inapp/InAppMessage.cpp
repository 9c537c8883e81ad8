#include "store/inapp/InAppMessage.h"

#include <algorithm>

#include "data/Wallet.h"
#include "shell/MainManager.h"
#include "store/IStoreCatalogue.h"

void InAppConfiguration::Bind(Fields& f) {
  f("actionType", actionType)("coinCost", coinCost)("paymentPageId", paymentPageId)("actionData", actionData);
  f("bonus", bonus)("PaymentPage", PaymentPage);
}

InAppMessageActionTypes InAppConfiguration::GetActionType() const {
  const auto action = InAppMessageActionTypes(actionType);
  return EnumName(action).empty() ? InAppMessageActionTypes::None : action;
}

std::vector<RewardItemConfig> InAppConfiguration::Goods() const {
  std::vector<RewardItemConfig> goods;
  if (bonus)
    for (auto& entry : *bonus) goods.push_back({GetSku().GetSkuById(entry.skuId), entry.skuData.amount});
  return goods;
}

bool InAppMessage::IsValid() const {
  using enum InAppMessageActionTypes;
  const InAppConfiguration& configuration = data.configuration;
  const auto action = configuration.GetActionType();
  if (expiration == 0 || action == None || (action == Url && !configuration.actionData)) return false;
  if (IsForCoins() && configuration.coinCost < 1) return false;
  if (!IsForCoins() && action != Bonus) return true;
  const auto goods = configuration.Goods();
  return !goods.empty() && std::ranges::all_of(goods, [](const RewardItemConfig& good) {
    const bool locked = good.Sku == Sku::WildBrick && MainManager::wildBricks() < 0;
    return good.Sku != Sku::None && good.Amount >= 1 && !locked;
  });
}

bool InAppMessage::IsOfUse() const {
  const bool hasGoods =
      IsForCoins() || (!IsForMoney() && data.configuration.GetActionType() == InAppMessageActionTypes::Bonus);
  return !hasGoods || Wallet::AreOfUse(data.configuration.Goods());
}

std::optional<ProductStore> InAppMessage::Product() const {
  auto& products = data.configuration.productStoreEntries.entries;
  if (products.empty()) return std::nullopt;
  ProductStore product = products.front();
  LazySLV<IStoreCatalogue>()->FillPrice(product);
  return product;
}

SpriteRef InAppMessageInformation::GetIconByTag(std::string_view tag) const {
  auto found = std::ranges::find(Textures, tag, &InAppTexture::id);
  return found == Textures.end() ? nullptr : found->texture;
}
