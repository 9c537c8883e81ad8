#include "store/catalogue/PaymentPageFactory.h"

#include "backend/IZkvEnvironment.h"
#include "framework/Async.h"
#include "framework/HybridDebug.h"
#include "framework/Json.h"

static constexpr int PageTimeLimit = 100'000, ProductsTimeLimit = 200'000;

IPromise<ZkvApiResult> PaymentPageFactory::Get(const std::string& path, int milliseconds) {
  return _httpUtils->SendRequest({.Url = _environment->BaseUrl() + "/vrel-payments-service/public/" + path},
                                 true, milliseconds);
}

PaymentPageFactory::Page PaymentPageFactory::BuildPaymentPage(PaymentPageType type) {
  using enum PaymentPageType;
  HybridDebug::AddHistory(fmt::format("PaymentPageFactory.BuildPaymentPage {}", EnumName(type)));
  switch (type) {
    case None:
      HybridDebug::AddHistory("PaymentPageFactory fetching an empty payment page.");
      return Page::element_type::Resolved(std::nullopt);
    case CoinPaymentPage: HybridDebug::AddHistory("PaymentPageFactory.Fetching coin payment page."); break;
    case PreZKVOfferPaymentPage:
    case PiggyBankPaymentPage:
    case PreZKVStarterPackPaymentPage:
      HybridDebug::AddHistory(
          fmt::format("PaymentPageFactory building payment page of type: {}.", EnumName(type)));
      break;
    default:
      throw Exception(fmt::format("Page type {} is not a supported payment page type.", EnumName(type)));
  }
  return GetPaymentPageDetails(fmt::format("pageTypeId={}", int(type)));
}

PaymentPageFactory::Page PaymentPageFactory::BuildPaymentPage(int pageId) {
  HybridDebug::AddHistory(fmt::format("PaymentPageFactory.BuildPaymentPage from id. {}", pageId));
  HybridDebug::AddHistory(fmt::format("PaymentPageFactory building payment page of id: {}.", pageId));
  return GetPaymentPageDetails(fmt::format("pageId={}", pageId));
}

PaymentPageFactory::Page PaymentPageFactory::GetPaymentPageDetails(std::string query) {
  HybridDebug::AddHistory("PaymentPageFactory.GetPaymentPageDetails.");
  ZkvApiResult answer;
  try {
    answer = co_await Get("page?" + query, PageTimeLimit);
  } catch (const std::exception& e) {
    HybridDebug::Log(DebugLogType::Log,
                     ">> GetPaymentPageDetails ERROR request to get payment page with params {}", e.what());
    throw;
  }
  if (answer.ResponseCode != 200 && answer.ResponseCode != 204) {
    HybridDebug::Log(DebugLogType::Error, "Failed to get payment page. request {} Error: {} Data: {}",
                     answer.Url, answer.ResponseCode, answer.Data);
    throw Exception(
        fmt::format("Payment Page with params {} failed to be retrieved from back end. ResponseCode: {}",
                    query, answer.ResponseCode));
  }
  HybridDebug::Log(DebugLogType::Log, "request to get payment page with params {} - ResponseCode {}", query,
                   answer.ResponseCode);
  co_return BuildResponse(answer);
}

std::optional<PaymentPage> PaymentPageFactory::BuildResponse(const ZkvApiResult& answer) {
  HybridDebug::AddHistory("PaymentPageFactory.BuildResponse. " + answer.Url);
  if (answer.Data.empty()) return std::nullopt;
  PaymentPage page;
  if (std::string error; !FromJson(answer.Data, page, &error)) throw Exception("no payment page: " + error);
  return page;
}

IPromise<MobileProductsDatabase> PaymentPageFactory::BuildAllProducts() {
  const ZkvApiResult answer = co_await Get("mobile-products", ProductsTimeLimit);
  if (!answer.IsOk())
    throw Exception(
        fmt::format("Response failed. Data:{} - ResponseCode:{} ", answer.Data, answer.ResponseCode));
  MobileProductsDatabase list;
  if (std::string error; !FromJson(answer.Data, list, &error))
    throw Exception("no list of products: " + error);
  co_return list;
}
