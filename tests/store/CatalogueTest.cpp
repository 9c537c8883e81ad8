// The catalogue: how pages become products, and what it makes of a service that fails.
#include "Shopper.h"
#include "store/catalogue/PageTranslation.h"
#include "store/catalogue/ZkvPaymentPageFetcherService.h"
#include "store/coins/ShopConfiguration.h"

namespace {

std::string Option(int id, const std::string& data = "", const std::string& goods = "") {
  return fmt::format(
      "{{'optionId': {0}, 'mobileProductName': 'x.p{0}', 'additionalData': {{{1}}}, "
      "'bundle': [{2} {{'skuId': 0, 'skuData': {{'amount': '1500'}}}}]}}",
      id, data, goods);
}

ProductStoreEntries Translated(const std::vector<std::string>& options) {
  PaymentPage page;
  EXPECT_TRUE(FromJson(Json(fmt::format("{{'pageId': 9, 'options': [{}]}}", fmt::join(options, ","))), page));
  ProductStoreEntries products;
  TranslatePaymentPageToConfig(products, page);
  return products;
}

TEST(ShopPages, OptionsBecomeProductsInTheOrderOfTheirIds) {
  const auto products = Translated(
      {Option(30, "'popular': 'NoNe', 'isBundle': 'yes', 'offerCoinMultiplier': 'many'"),
       Option(
           10, "'tier': '7', 'isBundle': 'True', 'oldAmount': '2500', 'popular': 'BEST_VALUE'",
           "{'skuId': 4400001, 'skuData': {'duration': '24'}}, {'skuId': 4400004, 'skuData': {'amount': "
           "'3'}},"
           "{'skuId': 4400004, 'skuData': {'amount': '0'}}, {'skuId': 4400006, 'skuData': {'amount': '3'}},"),
       Option(20, "'tier': null", "{'skuId': 4400002, 'skuData': {'amount': null, 'duration': '1'}},")});
  EXPECT_EQ(products.GetAllProductIds(), (std::vector<std::string>{"x.p10", "x.p20", "x.p30"}));
  const ProductStore &rich = products.entries[0], &odd = products.entries[2];
  EXPECT_EQ(
      std::tie(rich.tier, rich.coins, rich.infinitelives, rich.col, rich.star, rich.oldCoins, rich.popular),
      std::tuple(7, 1500, 24, 3, 0, 2500, "BEST_VALUE"));
  EXPECT_TRUE(rich.isBundle && rich.IsAPromoSale() && !rich.ready);
  EXPECT_EQ(std::tie(odd.tier, odd.popular, odd.isBundle, odd.offerMultiplier), std::tuple(2, "", false, 0));
}

TEST(ShopPages, AnOptionThatCannotBeReadIsLeftOut) {
  for (const std::string& broken :
       {Option(1, "'tier': 'x'"), Option(1, "'oldAmount': '99999999999'"),
        Option(1, "", "{'skuId': 0, 'skuData': {'amount': '-5'}},"), std::string("{'optionId': 1}"),
        std::string("{'optionId': 1, 'mobileProductName': 'x.p1', 'bundle': []}")})
    EXPECT_EQ(Translated({broken, Option(2)}).GetAllProductIds(), std::vector<std::string>{"x.p2"}) << broken;
}

TEST(ShopPages, SalesMergeAndFormerPictureKeysStillCount) {
  const SaleInformation pages[] = {{50, 20, true}, {99, 1, false}, {70, 30, true}};
  const auto all = SaleInformation::GetGlobalSale(pages);
  EXPECT_EQ(std::tie(all.PromoStart, all.Promoend, all.IsActive), std::tuple(20, 70, true));
  EXPECT_EQ(ShopBundleType().GetValue("store_4"), "BundleXL");
  EXPECT_EQ(ShopCoinsetType().GetValue("store_2"), "CoinsetXS");
}

struct ShopCatalogue : Shopper {};

TEST_F(ShopCatalogue, AnUnchangedPageKeepsItsPricesAndABrokenOneItsProducts) {
  Arrive({});
  auto fetchers = ServiceLocator::Resolve<ZkvPaymentPageFetcherService>();
  const std::pair<std::optional<server::Fault>, bool> answers[] = {
      {std::nullopt, false},
      {server::Fault{.status = 204}, false},
      {server::Fault{.status = 200, .body = Json("{'options': 5}")}, true}};
  for (auto& [fault, fails] : answers) {
    if (fault) game->backend->Fail("/public/page", *fault);
    auto fetch = fetchers->FetchCoinProducts();
    EXPECT_FALSE(fetchers->FetchCoinProducts()) << "one at a time";
    ASSERT_TRUE(Play().Until([&] { return !fetchers->IsFetching(); }));
    EXPECT_EQ(fetchers->HasFailed(), fails);
    EXPECT_FALSE(fetch->Value());
    EXPECT_EQ(Catalogue().CoinProductStoreEntries().GetEntryForId("plok.coins_xs").costSt, "$0.99");
  }
}

// The sale begins on Saturday. A computer that has just woken up doesn't get every answer.
TEST_F(ShopCatalogue, ANewDaysPageIsSoldAlsoWhenAnotherDoesNotCome) {
  Arrive({.day = Weekday(Saturday - 1)});
  game->backend->Fail("pageTypeId=153", {.status = 500, .times = server::Fault::Always});
  game->Skip(OnlineGame::Day);
  Play().Play(10);
  OpenStore();
  EXPECT_TRUE(Play().Shows("CoinStore/SaleTitle"));
  Buy("60");
  EXPECT_EQ(Coins(), 60);
}

TEST_F(ShopCatalogue, DoesWithoutTheListOfProductsAndShowsAFormerPriceWithIt) {
  Arrive({.before = [](TestServer& server) {
    server->Fail("/mobile-products", {.status = 404});
    server->EditRules([](server::Rules& rules) {
      rules.Edit("Shop").Set("pages", Json(R"([{'pageId': 1, 'pageTypeId': 150, 'options': [
        {'product': 'cheap', 'cost': 1.99, 'goods': {'coins': 99}, 'additionalData': {'oldPackageName': 'dear'}},
        {'product': 'unsold', 'cost': 0, 'goods': {'coins': 5}}]},
        {'pageId': 2, 'pageTypeId': 154, 'options': [{'product': 'dear', 'cost': 4.99, 'goods': {'coins': 99}}]}])"));
    });
  }});
  OpenStore();
  EXPECT_FALSE(Play().Shows("OldPrice"));
  EXPECT_FALSE(Play().Get("Coinset/Buy")->Get<Button>()->interactable)
      << "the platform has no price for the last";
  Restart();
  OpenStore();
  Look("store-old-price");
  EXPECT_EQ(Play().Label("OldPrice"), "$4.99");
}

}  // namespace
