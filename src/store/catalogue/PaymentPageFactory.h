// Asks the payment service for its pages and for the list of all products. What can't be read fails its
// promise.
#pragma once

#include "backend/IHttpUtils.h"
#include "store/catalogue/MobileProductsDatabase.h"
#include "store/catalogue/PaymentPage.h"

class IZkvEnvironment;

class PaymentPageFactory final : public Tracked {
 public:
  using Page = IPromise<std::optional<PaymentPage>>;  // none: the service has no such page for this player

  PaymentPageFactory(std::shared_ptr<IHttpUtils> httpUtils, std::shared_ptr<IZkvEnvironment> environment)
      : _httpUtils(std::move(httpUtils)), _environment(std::move(environment)) {}

  Page BuildPaymentPage(PaymentPageType type);  // throws for IAPOffer, which is asked for by id
  Page BuildPaymentPage(int pageId);
  IPromise<MobileProductsDatabase> BuildAllProducts();

 private:
  Page GetPaymentPageDetails(std::string query);
  static std::optional<PaymentPage> BuildResponse(const ZkvApiResult& answer);
  IPromise<ZkvApiResult> Get(const std::string& path, int milliseconds);

  std::shared_ptr<IHttpUtils> _httpUtils;
  std::shared_ptr<IZkvEnvironment> _environment;
};
