#include "store/boosters/TabBoosterStore.h"

#include "data/Wallet.h"
#include "engine/Widgets.h"
#include "framework/HybridDebug.h"
#include "fx/FxLanguage.h"
#include "fx/GoodsIcons.h"
#include "store/boosters/TabBoosterStoreController.h"

static const Register<TabBoosterStore> type;
static const Register<TabBoosterStoreOptionButton> optionType;

// ---- A pack

void TabBoosterStoreOptionButton::Bind(Fields& f) {
  f("_amountTx", _amountTx)("_costTx", _costTx)("_discountTx", _discountTx)("_iconIm", _iconIm);
  f("_buttonBuy", _buttonBuy)("_discountObj", _discountObj);
  f("OnPurchaseButtonClicked", &TabBoosterStoreOptionButton::OnPurchaseButtonClicked);
}

int TabBoosterStoreOptionButton::Discount(const SoftCurrencyItem& item, int unitCost) {
  const std::int64_t singly = std::int64_t(item.amount) * unitCost;
  return singly > 0 && item.cost >= 0 && item.cost < singly
             ? int((singly - item.cost) * 100.0 / double(singly))
             : 0;
}

void TabBoosterStoreOptionButton::Setup(const SoftCurrencyItem& item, int defaultPrice) {
  _item = item;
  if (const Ware* ware = Wallet::Find(item.GetBuyType()))
    for (auto& icon : _iconIm)
      icon->sprite = LazySLV<IGetSpriteBySkuId>()->GetRewardSprite(int(ware->sku), false);
  else
    HybridDebug::Log(DebugLogType::Error, "TAB BOOSTER STORE OPTION BUTTON : get icon for type {} not found",
                     item.buyType);
  _costTx->SetText(item.cost);
  _amountTx->SetText(fmt::format("x{}", item.amount));
  const int discount = Discount(item, defaultPrice);
  _discountObj->SetActive(discount >= 1);
  _discountTx->SetText(fmt::format("-{}%", discount));
  _buttonBuy->interactable = true;
}

void TabBoosterStoreOptionButton::OnPurchaseButtonClicked() {
  if (_item) LazySLV<TabBoosterStoreController>()->OnPurchase(*_item);
}

// ---- The window

void TabBoosterStore::Bind(Fields& f) {
  StackableWindow::Bind(f);
  f("_titleTx", _titleTx)("_infoTx", _infoTx)("_iconIm", _iconIm)("options", options);
}

void TabBoosterStore::OnStart() {
  if (_controller) _controller->Init(Ref<TabBoosterStore>(*this));
}

void TabBoosterStore::OnUpdate() {
  if (TakesTaps()) _controller->FollowPrices();
}

void TabBoosterStore::SetIcon(const SpriteRef& icon) { _iconIm->sprite = icon; }

void TabBoosterStore::SetText(std::string_view titleTag, std::string_view infoTag) {
  _titleTx->SetTagText(titleTag);
  _infoTx->SetTagText(infoTag);
}

void TabBoosterStore::CloseX() {
  if (!TakesTaps()) return;
  ClickCloseSound();
  _controller->OnClose();
}
