// What the store sells, and whether it can sell now. It fills itself after the login. What has an answer here
// is that of a catalogue without products.
#pragma once

#include "engine/Callback.h"
#include "platform/Payments.h"
#include "store/ProductStore.h"

class JsonValue;

enum class IapStatus { NOT_INITIALIZED, READY, PURCHASING_UNAVAILABLE, NO_PRODUCTS_AVAILABLE, APP_NOT_KNOWN };

class IStoreCatalogue {
 public:
  virtual ~IStoreCatalogue() = default;

  virtual void Init() {}
  virtual void Refresh() {}  // a sale may have begun, or ended
  // Whether a purchase can be started now. When not, it tells the player why: ask only where he wants to buy.
  virtual bool StoreAvailable() = 0;
  virtual IapStatus Status() const = 0;
  Event<> OnReady;

  // ---- The four pages
  virtual ProductStoreEntries CoinProductStoreEntries() const { return {}; }
  virtual ProductStoreEntries PiggyBankProductStoreEntries() const { return {}; }
  virtual ProductStoreEntries PreZkvOfferProductStoreEntries() const { return {}; }
  virtual ProductStoreEntries PreZkvStarterPackProductStoreEntries() const { return {}; }
  virtual SaleInformation GetGlobalOfferInformation() const { return {}; }
  virtual bool SalesInformationReady() const { return false; }

  // The products of a page that came inside a message. The platform hears of them; their prices come later.
  virtual ProductStoreEntries RegisterOfferPage(const JsonValue&) { return {}; }
  virtual std::optional<PaymentProduct> GetProductByID(const std::string&) const { return {}; }
  // The id of the product whose price a sale shows struck through.
  virtual std::optional<std::string> GetOldMobileProduct(const ProductStore&) const { return {}; }
  void FillPrice(ProductStore& product) const {
    const auto offered = GetProductByID(product.productID);
    if (!offered) return;
    product.cost = offered->price;
    product.costSt = offered->priceText;
    product.ready = true;
  }

  // Both are cleared when the result of the purchase has been shown.
  std::optional<ProductStore> ProductTouch;     // handed to the platform
  std::optional<ProductStore> ProductSelected;  // paid and granted
};
