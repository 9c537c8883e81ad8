// After the login it fetches the server's pages, tells the platform's billing of their products, and takes
// its prices.
#pragma once

#include "framework/ServiceLocator.h"
#include "store/IStoreCatalogue.h"
#include "store/catalogue/ZkvPaymentPageFetcherService.h"

class IAuthenticatedServiceInitializer;
class ICoroutineExecutor;
class IInternetConnectivity;
class ILoginService;
class IPlokAnalytics;

class StoreCatalogue final : public IStoreCatalogue, public Tracked {
 public:
  explicit StoreCatalogue(std::shared_ptr<ZkvPaymentPageFetcherService> fetchers)
      : _fetchers(std::move(fetchers)) {}

  void Init() override;
  void Refresh() override;
  bool StoreAvailable() override;
  IapStatus Status() const override { return status; }

  ProductStoreEntries CoinProductStoreEntries() const override { return _fetchers->_coinFetcher.products; }
  ProductStoreEntries PiggyBankProductStoreEntries() const override {
    return _fetchers->_piggyBankFetcher.products;
  }
  ProductStoreEntries PreZkvOfferProductStoreEntries() const override {
    return _fetchers->_preZKVOfferFetcher.products;
  }
  ProductStoreEntries PreZkvStarterPackProductStoreEntries() const override {
    return _fetchers->_preZKVStarterPackFetcher.products;
  }
  SaleInformation GetGlobalOfferInformation() const override;
  bool SalesInformationReady() const override { return salesInformationReady; }

  ProductStoreEntries RegisterOfferPage(const JsonValue& page) override;
  std::optional<PaymentProduct> GetProductByID(const std::string& productId) const override;
  std::optional<std::string> GetOldMobileProduct(const ProductStore& product) const override;

 private:
  void OnLogin();
  void Start();
  Routine Fill();
  void AskForPrices();
  void RegisterProducts();
  void OnInitialized(PaymentsSetup answer);

  std::shared_ptr<ZkvPaymentPageFetcherService> _fetchers;
  LazySLV<IPayments> _payments;
  LazySLV<IAuthenticatedServiceInitializer> _logins;
  LazySLV<ILoginService> _loginService;
  LazySLV<IInternetConnectivity> _connectivity;
  LazySLV<ICoroutineExecutor> _executor;
  LazySLV<IPlokAnalytics> _analytics;
  IapStatus status = IapStatus::NOT_INITIALIZED;
  bool salesInformationReady = false;
  RoutineHandle filling;
};
