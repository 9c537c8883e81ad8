#include "store/coins/Services.h"

#include "framework/ServiceContainer.h"
#include "store/coins/Purchaser.h"
#include "store/coins/ShopGiftsManager.h"

void RegisterCoinStoreServices(ContainerBuilder& builder) {
  // From the start: it looks for payments whose goods are still owed.
  builder.Register<Purchaser>().As<IPurchaser>().As<Purchaser>().SingleInstance().AutoActivate();
  builder.Register<ShopGiftsManager>().As<IShopGiftsManager>().SingleInstance().OnActivated(
      [](ShopGiftsManager& gifts) { gifts.Init(); });
}
