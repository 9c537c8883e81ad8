#include "economy/piggy/PiggyBankTab.h"

#include "economy/CoinBalance.h"
#include "economy/PiggyBankViews.h"
#include "economy/piggy/PiggyBankManager.h"
#include "engine/Widgets.h"
#include "fx/FxLanguage.h"
#include "fx/Sounds.h"
#include "fx/WindowFx.h"
#include "messages/Store.h"

static const Register<PiggyBankTab> type;

void PiggyBankTab::Bind(Fields& f) {
  using T = PiggyBankTab;
  UIPopupWindow::Bind(f);
  f("_unlockPage", _unlockPage)("_openPage", _openPage)("_animator", _animator)("_closeButton", _closeButton);
  f("_fills", _fills)("_coinTexts", _coinTexts)("_priceText", _priceText)("_infoText", _infoText);
  f("_claimText", _claimText)("_purchaseButton", _purchaseButton)("_currencyBalance", _currencyBalance);
  f("_flyingCoins", _flyingCoins);
  f("OnPurchaseClicked", &T::OnPurchaseClicked)("OnClickCollect", &T::OnClickCollect);
  f("Smashed", &T::Smashed)("IncreaseBalance", &T::IncreaseBalance)("ClosePopup", &T::Close);
}

void PiggyBankTab::Open(float delay, const PopupArgs& args) {
  if (IsOpen()) return;
  auto& bank = *_piggyBankManager;
  hub->Subscribe<HardCurrencyPurchaseCompleteMessage>(*this, &PiggyBankTab::OnPurchaseComplete);
  UIPopupWindow::Open(delay, args);
  _closeButton->Open(delay);
  _currencyBalance->SubscribeMessages();
  _currencyBalance->SetCoinsText();

  _openPage->SetActive(false);  // its animator starts anew
  _unlockPage->SetActive(bank.ShowUnlockPopup());
  _openPage->SetActive(!bank.ShowUnlockPopup());
  _priceText->SetText(bank.Product() ? bank.Product()->costSt : "");
  savings.Follow(SavingsNow());
  ShowSavings();
}

PiggyBankTab::Savings PiggyBankTab::SavingsNow() const {
  auto& bank = *_piggyBankManager;
  return {bank.CurrentBalance(), bank.MaxBalance(), bank.MinimumBreakPoint()};
}

// The player's other device may fill or break it, and the server may send other limits.
void PiggyBankTab::OnUpdate() {
  if (!paid && IsOnTop() && savings.Follow(SavingsNow())) ShowSavings();
}

void PiggyBankTab::ShowSavings() {
  const bool full = savings->balance >= savings->most, forSale = savings->balance >= savings->least;
  if (full) _animator->SetTrigger("ShowFullAnim");
  ShowBalance(savings->balance);
  _purchaseButton->interactable = forSale;
  _infoText->SetTagText(full      ? "PIGGY_BANK_FULL_OF_COINS"
                        : forSale ? "PIGGY_BANK_KEEP_COLLECTING"
                                  : "PIGGY_BANK_MIN_THRESHOLD");
  _claimText->SetTagTextAndValue(full      ? "PIGGY_BANK_BREAK_ME_NOW"
                                 : forSale ? "PIGGY_BANK_GREAT_DEAL_NOW"
                                           : "PIGGY_BANK_MIN_THRESHOLD_BREAK",
                                 savings->least);
}

void PiggyBankTab::ShowBalance(int balance) {
  for (auto& text : _coinTexts) text->text = fmt::format("{}/{}", balance, savings->most);
  for (auto& fill : _fills) fill->fill = PiggyBankUIBase::Share(balance, savings->most);
}

void PiggyBankTab::OnPurchaseClicked() {
  if (paid || !IsOpen()) return;
  ClickSound();
  if (_piggyBankManager->PiggyBankClicked()) _currencyBalance->UnsubscribeMessages();
}

void PiggyBankTab::OnPurchaseComplete(const HardCurrencyPurchaseCompleteMessage& message) {
  auto& product = _piggyBankManager->Product();
  if (paid || !product || product->productID != message.productName) return;
  if (!message.isSuccessful) return _currencyBalance->SubscribeMessages();
  paid = true;
  _closeButton->Close();
  _animator->SetTrigger("PurchaseClicked");
}

void PiggyBankTab::OnClickCollect() {
  if (!paid || std::exchange(_collecting, true)) return;
  ClickSound();
  _animator->SetTrigger("CollectClicked");
}

void PiggyBankTab::Smashed() {
  if (Sounds::Instance) Sounds::Instance->Play_Coin_Box();
  _flyingCoins->Init(savings->balance, {});
  ShowBalance(0);
}

void PiggyBankTab::IncreaseBalance() { _currencyBalance->Set(true, true); }

void PiggyBankTab::RequestClosing() {
  if (paid && _openPage->ActiveSelf())
    OnClickCollect();
  else
    CloseX();
}

void PiggyBankTab::Close() {
  hub->UnsubscribeAll(*this);
  paid = _collecting = false;
  UIPopupWindow::Close();
}
