// One product in the coin store's list (content/Store), and the small things on it. The store makes and
// places them.
#pragma once

#include "engine/Scene.h"
#include "store/coins/BundleInformation.h"

class Button;
class FxLanguage;
class Image;
class ShopConfiguration;
class StoreTimer;

// A price or an amount, which a sale strikes through and names anew.
class ValueChangedItem final : public Component {
 public:
  void SetNormal(const std::string& value);
  void SetChanged(const std::string& oldValue, const std::string& newValue);
  void Bind(Fields& f) override;

 private:
  Ref<FxLanguage> RegularValue, OldValue, NewValue;
  Ref<SceneObject> Slash;  // over the old value
};

class CoinStoreItem final : public Component {
 public:
  void Init(const BundleInformation& information, const ShopConfiguration& configuration);
  void SetTimer(const SaleInformation& window);
  void CountDownOnBadge();
  void Buy();
  void Bind(Fields& f) override;

 private:
  void InitBundle(const ShopConfiguration& configuration);
  void InitPrice();
  void ShowBadge();
  void CahngeColorBasedOnOffer(std::string_view key, const ShopConfiguration& configuration);

  SpriteRef sprTabStarterPackIm, sprTabPiggyBankIm;
  std::vector<Ref<Image>> titleColorElements, bgColorElements, txtColorElements;
  Ref<SceneObject> livesOb;
  Ref<FxLanguage> titleTx, LivesTx, undoTx, rowTx, starTx, colTx;
  Ref<FxLanguage> popularTx;  // its parent is the badge
  Ref<Button> buyButton;
  Ref<Image> bundleIm, tabIm, sunraysIm;
  bool isBundle = false, isPiggy = false;
  Ref<StoreTimer> _timer;  // optional
  Ref<ValueChangedItem> CoinsValue, PriceValue;
  BundleInformation _bundleInformation;
};

// On the badge of the featured offer: how long it still runs.
class CoinStoreItemTimer final : public Component {
 public:
  void OnStart() override { CheckOffer(); }
  void OnUpdate() override;

 private:
  void CheckOffer();

  std::int64_t now = 0;  // as last shown
};

class CoinStoreMoreOffersButton final : public Component {
 public:
  void ShowMoreOffers();
  void Bind(Fields& f) override;
};
