#include "store/coins/TabCoinStoreResult.h"

#include "data/state/ProgramState.h"
#include "economy/CoinBalance.h"
#include "engine/Widgets.h"
#include "framework/GeneralFunctions.h"
#include "fx/FxLanguage.h"
#include "fx/Sounds.h"
#include "shell/Curtain.h"
#include "store/IStoreCatalogue.h"
#include "store/coins/CoinStore.h"
#include "store/coins/ShopConfiguration.h"

static const Register<TabCoinStoreResult> type;

static constexpr float LowPanel = 6.8f, HighPanel = 8.2f;

void TabCoinStoreResult::Bind(Fields& f) {
  UIPopupWindow::Bind(f);
  f("_shopConfiguration", _shopConfiguration)("tabRt", tabRt)("purchaseErrorOb", purchaseErrorOb);
  f("purchaseBundleOb", purchaseBundleOb)("purchaseCoinsetOb", purchaseCoinsetOb)("pictureOb", pictureOb);
  f("burst", burst)("titleTx", titleTx)("buttonTx", buttonTx)("coinsTx", coinsTx)("coinsetTx", coinsetTx);
  f("livesTx", livesTx)("undoTx", undoTx)("rowTx", rowTx)("starTx", starTx)("colTx", colTx);
  f("bundleIm", bundleIm)("continueButton", continueButton)("balance", balance)("flyingCoins", flyingCoins);
  f("Continue", &TabCoinStoreResult::Continue);
}

void TabCoinStoreResult::Open(float delay, const PopupArgs& args) {
  const auto* opening = args.As<CoinStoreResultOpening>();
  if (!opening) return;
  withError = opening->error;
  const auto product = _catalogue->ProductSelected;
  if (!withError && !product) return;
  // The piggy bank has a celebration of its own.
  if (!withError && _catalogue->PiggyBankProductStoreEntries().Holds(product->productID)) return LeadOn();

  UIPopupWindow::Open(delay, args);
  continueButton->interactable = true;
  pictureOb->SetActive(!withError);
  burst->SetActive(false);
  if (withError) return ShowFace(purchaseErrorOb, LowPanel, "BUY_COINS_FAILED", "OKAY");
  const int coins = product->isBundle || opening->coins == 0 ? product->coins : opening->coins;
  ShowGoods(*product, coins);
  StartRoutine(Celebrate(coins));
}

void TabCoinStoreResult::ShowFace(const Ref<SceneObject>& face, float height, const char* title,
                                  const char* button) {
  for (auto& object : {purchaseErrorOb, purchaseBundleOb, purchaseCoinsetOb})
    object->SetActive(object == face);
  tabRt->size.y = height;
  titleTx->SetTagText(title);
  buttonTx->SetTagText(button);
}

void TabCoinStoreResult::ShowGoods(const ProductStore& product, int coins) {
  ShowFace(product.isBundle ? purchaseBundleOb : purchaseCoinsetOb, product.isBundle ? HighPanel : LowPanel,
           "BUY_COINS_OK", "GREAT");
  bundleIm->sprite = _shopConfiguration->Picture(product, SpritesInUIBundleKey::Icon);
  (product.isBundle ? coinsTx : coinsetTx)->SetText(GeneralFunctions::CultureNumberToString(coins));
  auto show = [](const Ref<FxLanguage>& label, int count, const std::string& text) {
    label->Owner()->Parent()->SetActive(count > 0);
    label->SetText(text);
  };
  show(livesTx, product.infinitelives, fmt::format("{}h", product.infinitelives));
  for (auto& [label, count] : {std::pair(undoTx, product.undo), std::pair(rowTx, product.row),
                               std::pair(starTx, product.star), std::pair(colTx, product.col)})
    show(label, count, fmt::format("x{}", count));
}

// The coins are the player's already: the balance only waits for their pictures.
Routine TabCoinStoreResult::Celebrate(int coins) {
  if (Sounds::Instance) Sounds::Instance->Play_Win(3);
  balance->Owner()->SetActive(true);
  balance->ShowWithout(coins);
  co_await Seconds(0.3f);
  if (!IsOpen()) co_return;
  burst->SetActive(true);
  flyingCoins->Init(coins, {*balance, [this] { balance->Set(true, true); }});
}

void TabCoinStoreResult::Continue() {
  continueButton->interactable = false;
  ClickSound();
  Close();
}

void TabCoinStoreResult::Close() {
  if (!IsOpen()) return;
  balance->Owner()->SetActive(false);
  UIPopupWindow::Close();
  LeadOn();
}

void TabCoinStoreResult::LeadOn() {
  const auto touched = std::exchange(_catalogue->ProductTouch, std::nullopt);
  _catalogue->ProductSelected.reset();
  if (withError) return;
  if (touched && _catalogue->PreZkvOfferProductStoreEntries().Holds(touched->productID))
    Curtain::Instance->GoToScene(SceneName::Map, true);
  else if (CoinStore::Instance)
    CoinStore::Instance->Close();
}
