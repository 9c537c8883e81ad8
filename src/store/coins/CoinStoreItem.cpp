#include "store/coins/CoinStoreItem.h"

#include "data/PlayerPrefsManager.h"
#include "data/state/ProgramState.h"
#include "engine/Widgets.h"
#include "framework/GeneralFunctions.h"
#include "fx/FxLanguage.h"
#include "fx/Texts.h"
#include "store/coins/CoinStore.h"
#include "store/coins/Purchaser.h"
#include "store/coins/ShopConfiguration.h"
#include "store/coins/StoreTimer.h"

static const Register<CoinStoreItem> type;
static const Register<ValueChangedItem> valueType;
static const Register<CoinStoreItemTimer> timerType;
static const Register<CoinStoreMoreOffersButton> moreType;

static void ChangeColor(const std::vector<Ref<Image>>& elements, const SpriteRef& sprite) {
  for (auto& image : elements)
    if (image && sprite) image->sprite = sprite;
}

// ---- A value

void ValueChangedItem::Bind(Fields& f) {
  f("RegularValue", RegularValue)("OldValue", OldValue)("NewValue", NewValue)("Slash", Slash);
}

void ValueChangedItem::SetNormal(const std::string& value) {
  RegularValue->SetText(value);
  RegularValue->Owner()->SetActive(true);
  for (auto& object : {OldValue->Owner(), NewValue->Owner(), Slash}) object->SetActive(false);
}

void ValueChangedItem::SetChanged(const std::string& oldValue, const std::string& newValue) {
  RegularValue->Owner()->SetActive(false);
  for (auto& object : {OldValue->Owner(), NewValue->Owner(), Slash}) object->SetActive(true);
  OldValue->SetText(oldValue);
  NewValue->SetText(newValue);
  Slash->size.x = std::min(OldValue->Label()->PreferredSize().x, OldValue->Owner()->ActualSize().x) + 0.14f;
}

// ---- A tile

void CoinStoreItem::Bind(Fields& f) {
  f("sprTabStarterPackIm", sprTabStarterPackIm)("sprTabPiggyBankIm", sprTabPiggyBankIm);
  f("titleColorElements", titleColorElements)("bgColorElements", bgColorElements);
  f("txtColorElements", txtColorElements)("livesOb", livesOb)("titleTx", titleTx)("LivesTx", LivesTx);
  f("undoTx", undoTx)("rowTx", rowTx)("starTx", starTx)("colTx", colTx)("popularTx", popularTx);
  f("buyButton", buyButton)("bundleIm", bundleIm)("tabIm", tabIm)("sunraysIm", sunraysIm);
  f("isBundle", isBundle)("isPiggy", isPiggy)("_timer", _timer);
  f("CoinsValue", CoinsValue)("PriceValue", PriceValue)("Buy", &CoinStoreItem::Buy);
}

void CoinStoreItem::Init(const BundleInformation& information, const ShopConfiguration& configuration) {
  _bundleInformation = information;
  ProductStore& product = _bundleInformation.Product;
  if (information.Icon) bundleIm->sprite = information.Icon;
  if (information.Glow) {
    sunraysIm->sprite = information.Glow;
    sunraysIm->color = {1, 1, 1, 0.4f};
  }
  if (isPiggy) {
    titleTx->SetTagText(information.BundleTitle());
    tabIm->sprite = sprTabPiggyBankIm;
    ShowBadge();
  } else if (isBundle) {
    InitBundle(configuration);
  } else if (product.IsAPromoSale()) {
    CahngeColorBasedOnOffer(PopularType::Sale, configuration);
  }
  InitPrice();
  product.coinsToCoinsSt();  // the language may have changed since the page came
  if (product.oldCoinsSt.empty())
    CoinsValue->SetNormal(product.coinsSt);
  else
    CoinsValue->SetChanged(GeneralFunctions::CultureNumberToString(product.oldCoins), product.coinsSt);
  buyButton->interactable = product.ready;
}

void CoinStoreItem::InitBundle(const ShopConfiguration& configuration) {
  const ProductStore& product = _bundleInformation.Product;
  if (LazySLV<IStoreCatalogue>()->PreZkvStarterPackProductStoreEntries().Holds(product.productID)) {
    tabIm->sprite = sprTabStarterPackIm;
    if (PlayerPrefsManager::state.storeOfferOn) SetTimer(StoreTimer::StoreOfferWindow());
  }
  titleTx->SetTagText(_bundleInformation.Title());
  livesOb->SetActive(product.infinitelives > 0);
  LivesTx->SetText(fmt::format("{}h", product.infinitelives));
  undoTx->SetText(product.undo);
  rowTx->SetText(product.row);
  starTx->SetText(product.star);
  colTx->SetText(product.col);

  std::string skin = _bundleInformation.Popular();
  if (skin.empty()) skin = product.IsAPromoSale() ? PopularType::Sale : PopularType::Normal;
  CahngeColorBasedOnOffer(skin, configuration);
  if (skin != PopularType::Sale) ShowBadge();  // the template's own says "Sale"
}

void CoinStoreItem::ShowBadge() {
  if (const std::string key = _bundleInformation.Popular(); key.empty() || key == PopularType::Normal)
    Destroy(popularTx->Owner()->Parent());
  else
    popularTx->SetTagText(key);
}

void CoinStoreItem::InitPrice() {
  const ProductStore& product = _bundleInformation.Product;
  LazySLV<IStoreCatalogue> catalogue;
  const auto formerId = catalogue->GetOldMobileProduct(product);
  if (const auto former = formerId ? catalogue->GetProductByID(*formerId) : std::nullopt)
    PriceValue->SetChanged(former->priceText, product.costSt);
  else
    PriceValue->SetNormal(product.ready ? product.costSt : "–");
}

void CoinStoreItem::CahngeColorBasedOnOffer(std::string_view key, const ShopConfiguration& configuration) {
  if (configuration.BundleTypeInfos.Assets.empty()) return;
  const BundleTypeInfo skin = configuration.BundleTypeInfos.GetAsset(key);
  ChangeColor(bgColorElements, skin.MainBackGround);
  ChangeColor(titleColorElements, skin.TitleBackGround);
  ChangeColor(txtColorElements, skin.BoosterBackGround);
  ChangeColor({sunraysIm}, skin.Glow);
  sunraysIm->color = skin.GlowTint;
}

void CoinStoreItem::SetTimer(const SaleInformation& window) {
  if (!_timer) return;
  _timer->SetTimer(window);
  _timer->Owner()->SetActive(true);
}

void CoinStoreItem::CountDownOnBadge() {
  if (popularTx) popularTx->Owner()->Add<CoinStoreItemTimer>();
}

void CoinStoreItem::Buy() {
  if (!CoinStore::Instance->TakesTaps()) return;
  StackableWindow::ClickSound();
  LazySLV<Purchaser>()->Buy(_bundleInformation.Product);
}

// ---- The badge's countdown

void CoinStoreItemTimer::OnUpdate() {
  if (now != programState.tmspInSeconds) CheckOffer();
}

void CoinStoreItemTimer::CheckOffer() {
  now = programState.tmspInSeconds;
  auto& prefs = PlayerPrefsManager::state;
  if (!prefs.storeOfferOn) return Owner()->Parent()->SetActive(false);
  std::string text = Texts::GetText(PopularType::SpecialOffer);
  if (prefs.storeOfferFrom <= now && now <= prefs.storeOfferTo)
    text += "\n" + GeneralFunctions::TimeStampToString(prefs.storeOfferTo - now);
  else
    SetEnabled(false);
  Get<FxLanguage>()->SetText(text);
}

// ---- More

void CoinStoreMoreOffersButton::Bind(Fields& f) {
  f("ShowMoreOffers", &CoinStoreMoreOffersButton::ShowMoreOffers);
}

void CoinStoreMoreOffersButton::ShowMoreOffers() {
  if (!CoinStore::Instance->TakesTaps()) return;
  StackableWindow::ClickSound();
  CoinStore::Instance->ShowStoreItems(true, 0);
}
