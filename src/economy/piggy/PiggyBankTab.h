// The piggy bank's popup: a page that introduces it, and one that sells it. The coins are the player's as
// soon as they are paid; the page keeps its old numbers until the bank has been smashed with a tap.
#pragma once

#include "data/Shown.h"
#include "framework/MessageHub.h"
#include "framework/ServiceLocator.h"
#include "shell/UIPopupWindow.h"

class Animator;
class Button;
class CoinBalance;
class FxFlyingCoinsToObject;
class FxLanguage;
class FxPopInOut;
class Image;
class PiggyBankManager;
class Text;
struct HardCurrencyPurchaseCompleteMessage;

class PiggyBankTab final : public UIPopupWindow {
 public:
  void Open(float delay, const PopupArgs& args) override;
  void Close() override;
  void RequestClosing() override;
  void OnUpdate() override;
  void OnPurchaseClicked();
  void OnClickCollect();
  void Bind(Fields& f) override;

 private:
  struct Savings {
    int balance = 0, most = 0, least = 0;  // it can be bought from `least` on
    bool operator==(const Savings&) const = default;
  };
  Savings SavingsNow() const;
  void ShowSavings();
  void ShowBalance(int balance);
  void OnPurchaseComplete(const HardCurrencyPurchaseCompleteMessage& message);
  // Cues of the clip "CollectClicked".
  void Smashed();
  void IncreaseBalance();

  Ref<SceneObject> _unlockPage, _openPage;
  Ref<Animator> _animator;  // of the open page
  Ref<FxPopInOut> _closeButton;
  std::vector<Ref<Image>> _fills;
  std::vector<Ref<Text>> _coinTexts;
  Ref<FxLanguage> _priceText, _infoText, _claimText;
  Ref<Button> _purchaseButton;
  Ref<CoinBalance> _currencyBalance;
  Ref<FxFlyingCoinsToObject> _flyingCoins;
  Shown<Savings> savings;
  bool paid = false, _collecting = false;
  LazySLV<PiggyBankManager> _piggyBankManager;
  LazySLV<IMessageHub> hub{"Game"};
};
