// The free gift at the top of the coin store's list: what it holds, and its button or the time until the next
// one.
#pragma once

#include "data/Shown.h"
#include "data/records/ShopRewardJson.h"
#include "engine/Scene.h"
#include "framework/ServiceLocator.h"

class FxLanguage;
class Image;
class IShopGiftsManager;

class CoinStoreGift final : public Component {
 public:
  void UpdateUI();
  void TryClaimGift();
  void OnUpdate() override;
  void Bind(Fields& f) override;

 private:
  void SetGiftIcons();

  // Places in a row, which closes up around the empty ones. Icon and label share a parent.
  std::vector<Ref<Image>> giftIconRoot;
  std::vector<Ref<FxLanguage>> giftMultiplierTx;
  Ref<FxLanguage> timerTx;
  Ref<SceneObject> timerRoot, buyButtonRoot;
  Shown<std::vector<ShopRewardJson::FreeGift>> shown;
  LazySLV<IShopGiftsManager> _shopGiftsManager;
};
