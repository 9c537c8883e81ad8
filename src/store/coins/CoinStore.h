// The shop for real money, over the whole screen: the free gift, the featured offer, a few bundles and coin
// sets, and a button for all of them. When it closes it leads back to where the player came from (WayBack.h).
// For a purchase elsewhere it is made but never opened, and only passes the result on.
#pragma once

#include "framework/ServiceLocator.h"
#include "shell/UIPopupWindow.h"
#include "store/CoinStoreOpening.h"
#include "store/IStoreWindow.h"
#include "store/coins/BundleInformation.h"

class CanvasGroup;
class CoinBalance;
class CoinStoreGift;
class CoinStoreItem;
class FadeInOutCanvas;
class Image;
class IInAppMessageCommand;
class IShopGiftsManager;
class IStoreCatalogue;
class ScrollArea;
class ShopConfiguration;
class StoreTimer;

class CoinStore final : public UIPopupWindow, public IStoreWindow {
 public:
  static inline Ref<CoinStore> Instance;  // the latest

  void Open(float delay, const PopupArgs& args) override;  // without a CoinStoreOpening: on the path it has
  void ShowStoreItems(bool showMoreOffers, float delay);
  void BuyResult(bool withError);
  void CloseX() override;
  void Close() override;  // after a purchase
  bool TakesTaps() const;
  bool IsClosed() const override;

  void OnCreate() override;
  void OnUpdate() override;
  void OnDestroy() override { Uncover(); }
  void Bind(Fields& f) override;

 private:
  void OnValidOffer(bool sale);
  void ActivateAnimationInout(bool show);
  Routine CoverScene();
  void Uncover();

  void OnPricesReady();  // a calendar or a message may have opened it before
  bool HasGift() const;  // as far as the server has told: it may also come or go later
  void CreateClaimGiftButton();
  void CreateFeaturedOffer();
  Ref<CoinStoreItem> CreateBundle(BundleInformation information);
  std::string_view TemplateOf(const ProductStore& product) const;
  Ref<SceneObject> CreateTile(std::string_view templateKey, float space);
  void SlideIn(const Ref<SceneObject>& tile);
  void OnGiftStateUpdate();

  Routine Closing(bool purchased);
  void CloseStoreItems();
  Routine OfferAfterClosing();

  std::vector<Ref<FadeInOutCanvas>> _fadeInOutCanvases;
  Ref<Image> _backgound;
  std::shared_ptr<const ShopConfiguration> _shopConfiguration;
  Ref<StoreTimer> _timer;
  Ref<SceneObject> freeGiftButtonTemplate, tabOb, containerRt, headerRt, titleOb, saleTitleOb;
  Ref<ScrollArea> scroll;
  Ref<CoinBalance> balance;

  CoinStoreOpening cameFrom;
  int minCoinsToBuy = 0;                  // smaller products wouldn't help
  float posy = 0;                         // how far down the list has come
  float delay = 0;                        // of the next tile
  int showBundles = 0, showCoinsets = 0;  // how many more of each
  bool shortList = true;
  bool leaving = false;
  Ref<CoinStoreGift> m_giftScript;
  Ref<CanvasGroup> covered;
  RoutineHandle covering, closing;

  LazySLV<IStoreCatalogue> _catalogue;
  LazySLV<IShopGiftsManager> _shopGiftsManager;
  LazySLV<IInAppMessageCommand> _inAppMessageCommand;
};
