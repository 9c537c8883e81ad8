// Each fetches one thing of the payment service and keeps it, with how its last fetch went. Their promises
// say whether it has changed; a failure leaves what they have.
#pragma once

#include "store/ProductStore.h"
#include "store/catalogue/PaymentPageFactory.h"

struct Fetcher : Tracked {
  bool IsBusyFetching = false;
  bool HasFailed = false;
};

class ProductPaymentPageFetcher final : public Fetcher {
 public:
  explicit ProductPaymentPageFetcher(PaymentPageType type = PaymentPageType::CoinPaymentPage)
      : _pageType(type) {}

  IPromise<bool> Fetch(PaymentPageFactory& factory);
  // Not in use.
  IPromise<bool> FetchByPageId(PaymentPageFactory& factory, int pageId, bool forcePopulatePage);

  ProductStoreEntries products;  // an unchanged page leaves them their prices

 private:
  IPromise<bool> Take(PaymentPageFactory::Page coming, bool forcePopulatePage);
  bool CompareToPreviousPaymentPage(const PaymentPage& page);

  std::optional<PaymentPage> _lastPaymentPage;
  PaymentPageType _pageType;
};

class AllProductsConfigFetcher final : public Fetcher {
 public:
  IPromise<bool> Fetch(PaymentPageFactory& factory);
  bool IsMobileDatabaseReady() const { return database && database->IsReady(); }

  std::optional<MobileProductsDatabase> database;

 private:
  IPromise<bool> Take(IPromise<MobileProductsDatabase> coming);
};
