#include "events/dash/screens/DashPrizeReference.h"

#include "data/Goods.h"
#include "engine/Text.h"
#include "framework/ServiceLocator.h"
#include "fx/GoodsIcons.h"

static const Register<DashPrizeReference> type;

void PrizeReference::Bind(Fields& f) { f("root", root)("Icon", Icon)("Multiplier", Multiplier); }

void DashPrizeReference::Bind(Fields& f) { f("Reference", Reference); }

void DashPrizeReference::Populate(const DashConfig::Prize& prize) {
  for (auto& slot : Reference) slot.root->SetActive(false);
  auto slot = Reference.begin();
  for (const auto& goods : prize.skus) {
    const Sku kind = LazySLV<IGetSku>()->GetSkuById(goods.skuId);
    if (kind == Sku::None || slot == Reference.end()) continue;
    const std::string amount = std::to_string(goods.skuData.amount);
    slot->root->SetActive(true);
    slot->Icon->sprite = LazySLV<IGetSpriteBySkuId>()->GetRewardSprite(goods.skuId, false);
    slot->Multiplier->text = kind == Sku::UnlimitedLives ? amount + "h" : "x" + amount;
    ++slot;
  }
}
