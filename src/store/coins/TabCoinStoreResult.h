// Says how a purchase has ended, and shows what it brought while its coins fly to the balance. Closing it
// after a success closes the coin store too.
#pragma once

#include "framework/ServiceLocator.h"
#include "shell/UIPopupWindow.h"

class Button;
class CoinBalance;
class FxFlyingCoinsToObject;
class FxLanguage;
class Image;
class IStoreCatalogue;
class ShopConfiguration;
struct ProductStore;

struct CoinStoreResultOpening {
  bool error = false;
  int coins = 0;  // of a coin set, where they aren't the product's
};

class TabCoinStoreResult final : public UIPopupWindow {
 public:
  void Open(float delay, const PopupArgs& args) override;
  void Continue();
  void Close() override;
  void Bind(Fields& f) override;

 private:
  void ShowFace(const Ref<SceneObject>& face, float height, const char* title, const char* button);
  void ShowGoods(const ProductStore& product, int coins);
  Routine Celebrate(int coins);
  void LeadOn();

  std::shared_ptr<const ShopConfiguration> _shopConfiguration;
  Ref<SceneObject> tabRt, purchaseErrorOb, purchaseBundleOb, purchaseCoinsetOb, pictureOb, burst;
  Ref<FxLanguage> titleTx, buttonTx, coinsTx, coinsetTx;
  Ref<FxLanguage> livesTx, undoTx, rowTx, starTx, colTx;  // each in the object of its goods
  Ref<Image> bundleIm;
  Ref<Button> continueButton;
  Ref<CoinBalance> balance;
  Ref<FxFlyingCoinsToObject> flyingCoins;
  bool withError = false;
  LazySLV<IStoreCatalogue> _catalogue;
};
