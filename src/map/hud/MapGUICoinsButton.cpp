#include "map/hud/MapGUICoinsButton.h"

#include "analytics/DeltaDNAManager.h"
#include "analytics/EngineAnalytics.h"
#include "data/state/MapState.h"
#include "fx/FxWobble.h"
#include "fx/WindowFx.h"
#include "shell/PopupManager.h"
#include "store/CoinStoreOpening.h"
#include "store/IShopGiftsManager.h"
#include "store/IStoreCatalogue.h"
#include "store/IStoreWindow.h"

static const Register<MapGUICoinsButton> type;

void MapGUICoinsButton::Bind(Fields& f) {
  CoinBalance::Bind(f);
  f("popInOut", popInOut)("giftNotificationRoot", giftNotificationRoot)("Open", &MapGUICoinsButton::Open);
}

void MapGUICoinsButton::OnCreate() {
  if (Instance.Claim(*this)) ShowWithout(mapState.flyingCoins);  // what the level brought is yet to fly in
}

void MapGUICoinsButton::PopIn(float delay) {
  MapGUIButton::PopIn(delay);
  UpdateStoreGiftIcon();
  _shopGiftsManager->OnUpdateState.RemoveOwner(*this);
  _shopGiftsManager->OnUpdateState.Add(*this, &MapGUICoinsButton::UpdateStoreGiftIcon);
  Refresh();
}

void MapGUICoinsButton::PopOut(float delay) {
  _shopGiftsManager->OnUpdateState.RemoveOwner(*this);
  MapGUIButton::PopOut(delay);
}

void MapGUICoinsButton::UpdateStoreGiftIcon() {
  giftNotificationRoot->SetActive(_shopGiftsManager->IsShopGiftsFeatureActive() &&
                                  _shopGiftsManager->CanGiftBeClaimed());
}

void MapGUICoinsButton::Open() {
  if (!TakesTap()) return FxWobble::Refuse(coinT);
  if (IStoreWindow::AnyOpen() || !LazySLV<IStoreCatalogue>()->StoreAvailable()) return;
  EngineAnalytics::ReportStoreOpenFromMap();
  DeltaDNAManager::EventOpenShop(SHOP_OPEN_SOURCE::Map);
  PopupManager::Instance()->Open(PopupName::CoinStore, CoinStoreOpening{.tabPath = TabPath::MAP});
}
