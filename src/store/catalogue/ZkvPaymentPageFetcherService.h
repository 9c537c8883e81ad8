// The five fetches behind the catalogue, side by side: four pages and the list of all products. The store
// does without the piggy bank's page and the list, so their failures don't count.
#pragma once

#include <array>

#include "store/catalogue/Fetchers.h"

class ZkvPaymentPageFetcherService final : public Tracked {
 public:
  explicit ZkvPaymentPageFetcherService(std::shared_ptr<PaymentPageFactory> factory)
      : _paymentPageFactory(std::move(factory)) {}

  // Null: that fetch is under way already.
  IPromise<bool> FetchCoinProducts() { return Fetch(_coinFetcher, "coin"); }
  IPromise<bool> FetchPiggyBankProducts() { return Fetch(_piggyBankFetcher, "piggyBank"); }
  IPromise<bool> FetchPreZKVOfferProducts() { return Fetch(_preZKVOfferFetcher, "preZKVOffer"); }
  IPromise<bool> FetchPreZKVStarterPackProducts() {
    return Fetch(_preZKVStarterPackFetcher, "preZKVStarterPack");
  }
  IPromise<bool> FetchAllShopProducts();

  bool HasFailed() const;
  bool IsFetching();
  void ResetFail();
  void LogFetching();

  std::array<ProductStoreEntries*, 4> Pages();  // in the order below

  ProductPaymentPageFetcher _coinFetcher{PaymentPageType::CoinPaymentPage};
  ProductPaymentPageFetcher _piggyBankFetcher{PaymentPageType::PiggyBankPaymentPage};
  ProductPaymentPageFetcher _preZKVOfferFetcher{PaymentPageType::PreZKVOfferPaymentPage};
  ProductPaymentPageFetcher _preZKVStarterPackFetcher{PaymentPageType::PreZKVStarterPackPaymentPage};
  AllProductsConfigFetcher _allProductsConfigFetcher;

 private:
  IPromise<bool> Fetch(ProductPaymentPageFetcher& fetcher, const char* name);
  std::array<std::pair<const char*, Fetcher*>, 5> All();

  std::shared_ptr<PaymentPageFactory> _paymentPageFactory;
};
