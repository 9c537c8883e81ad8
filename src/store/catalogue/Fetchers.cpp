#include "store/catalogue/Fetchers.h"

#include "framework/Async.h"
#include "store/catalogue/PageTranslation.h"

static IPromise<bool> Watch(Fetcher& fetcher, IPromise<bool> fetch, bool keepsOutcome = true) {
  fetcher.IsBusyFetching = true;
  if (keepsOutcome)
    fetch->Then(fetcher, [&fetcher] { fetcher.HasFailed = false; })->Catch(fetcher, [&fetcher] {
      fetcher.HasFailed = true;
    });
  return fetch->Finally(fetcher, [&fetcher] { fetcher.IsBusyFetching = false; });
}

IPromise<bool> ProductPaymentPageFetcher::Fetch(PaymentPageFactory& factory) {
  return Watch(*this, Take(factory.BuildPaymentPage(_pageType), false));
}

IPromise<bool> ProductPaymentPageFetcher::FetchByPageId(PaymentPageFactory& factory, int pageId,
                                                        bool forcePopulatePage) {
  return Watch(*this, Take(factory.BuildPaymentPage(pageId), forcePopulatePage), false);
}

// What it waits for keeps the waiting function, which therefore lets go of it: an answer may never come.
IPromise<bool> ProductPaymentPageFetcher::Take(PaymentPageFactory::Page coming, bool forcePopulatePage) {
  const auto page = co_await std::move(coming);
  if (!page) co_return false;
  const bool changed = CompareToPreviousPaymentPage(*page);
  if (changed || forcePopulatePage) TranslatePaymentPageToConfig(products, *page);
  co_return changed;
}

bool ProductPaymentPageFetcher::CompareToPreviousPaymentPage(const PaymentPage& page) {
  return std::exchange(_lastPaymentPage, page) != page;
}

IPromise<bool> AllProductsConfigFetcher::Fetch(PaymentPageFactory& factory) {
  return Watch(*this, Take(factory.BuildAllProducts()));
}

IPromise<bool> AllProductsConfigFetcher::Take(IPromise<MobileProductsDatabase> coming) {
  auto list = co_await std::move(coming);
  if (database == list) co_return false;
  database = std::move(list);
  co_return true;
}
