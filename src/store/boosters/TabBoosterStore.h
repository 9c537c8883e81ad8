// The booster store's window and its three packs. One stands in each scene, and hands itself to the
// controller.
#pragma once

#include "data/records/SoftCurrencies.h"
#include "engine/Sprite.h"
#include "framework/ServiceLocator.h"
#include "store/SlidingStore.h"

class Button;
class FxLanguage;
class Image;
class TabBoosterStoreController;

class TabBoosterStoreOptionButton final : public Component {
 public:
  // In whole percent, against so many single ones.
  static int Discount(const SoftCurrencyItem& item, int unitCost);

  void Setup(const SoftCurrencyItem& item, int defaultPrice);
  void OnPurchaseButtonClicked();
  void Bind(Fields& f) override;

 private:
  Ref<FxLanguage> _amountTx, _costTx, _discountTx;
  std::vector<Ref<Image>> _iconIm;  // a heap of them
  Ref<Button> _buttonBuy;
  Ref<SceneObject> _discountObj;
  std::optional<SoftCurrencyItem> _item;
};

class TabBoosterStore final : public SlidingStore {
 public:
  void SetIcon(const SpriteRef& icon);
  void SetText(std::string_view titleTag, std::string_view infoTag);
  void CloseX() override;

  void OnStart() override;
  void OnUpdate() override;
  void Bind(Fields& f) override;

  std::vector<Ref<TabBoosterStoreOptionButton>> options;  // from the smallest pack

 private:
  Ref<FxLanguage> _titleTx, _infoTx;
  Ref<Image> _iconIm;
  LazySLV<TabBoosterStoreController> _controller;
};
