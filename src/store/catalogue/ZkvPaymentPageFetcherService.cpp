#include "store/catalogue/ZkvPaymentPageFetcherService.h"

#include <algorithm>

#include "framework/HybridDebug.h"

using Service = ZkvPaymentPageFetcherService;

IPromise<bool> Service::Fetch(ProductPaymentPageFetcher& fetcher, const char* name) {
  if (fetcher.IsBusyFetching) return nullptr;
  return fetcher.Fetch(*_paymentPageFactory)
      ->Then(*this,
             [name](bool changed) {
               if (changed) HybridDebug::Log(DebugLogType::Log, "ZKV: Fetched {} products.", name);
             })
      ->Catch(*this, [name](const ExceptionPtr& e) {
        HybridDebug::Log(DebugLogType::Error, "[->] Error Fetching {} products: {}", name, e->what());
      });
}

IPromise<bool> Service::FetchAllShopProducts() {
  if (_allProductsConfigFetcher.IsBusyFetching) return nullptr;
  return _allProductsConfigFetcher.Fetch(*_paymentPageFactory)
      ->Then(*this, [] { HybridDebug::Log(DebugLogType::Log, "ZKV: Fetched all products."); })
      ->Catch(*this, [](const ExceptionPtr& e) {
        HybridDebug::Log(DebugLogType::Warning, "[->] Error Products Config Fetcher: {}", e->what());
      });
}

bool Service::HasFailed() const {
  return _coinFetcher.HasFailed || _preZKVOfferFetcher.HasFailed || _preZKVStarterPackFetcher.HasFailed;
}

bool Service::IsFetching() {
  return std::ranges::any_of(All(), [](auto& named) { return named.second->IsBusyFetching; });
}

void Service::ResetFail() {
  for (auto [name, fetcher] : All()) fetcher->HasFailed = false;
}

void Service::LogFetching() {
  for (auto [name, fetcher] : All())
    HybridDebug::Log(DebugLogType::Log, "{}.IsBusyFetching: {}", name,
                     fetcher->IsBusyFetching ? "True" : "False");
}

std::array<ProductStoreEntries*, 4> Service::Pages() {
  return {&_coinFetcher.products, &_piggyBankFetcher.products, &_preZKVOfferFetcher.products,
          &_preZKVStarterPackFetcher.products};
}

std::array<std::pair<const char*, Fetcher*>, 5> Service::All() {
  return {{{"_coinFetcher", &_coinFetcher},
           {"_piggyBankFetcher", &_piggyBankFetcher},
           {"_preZKVOfferFetcher", &_preZKVOfferFetcher},
           {"_preZKVStarterPackFetcher", &_preZKVStarterPackFetcher},
           {"_allProductsConfigFetcher", &_allProductsConfigFetcher}}};
}
