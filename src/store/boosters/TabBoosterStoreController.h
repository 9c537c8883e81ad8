// Sells one kind of booster in packs, where they aren't sold singly, and then presses the button that the
// player had meant. Short of coins, it goes to the coin store and carries on after it.
#pragma once

#include "data/Shown.h"
#include "data/Wallet.h"
#include "data/records/SoftCurrencies.h"
#include "framework/MessageHub.h"

class TabBoosterStore;
struct OpenTabBoosterStoreMessage;

class TabBoosterStoreController final : public Tracked {
 public:
  explicit TabBoosterStoreController(std::shared_ptr<IMessageHub> hub);

  void Init(Ref<TabBoosterStore> view) { _tabBoosterStore = view; }
  void FollowPrices();  // while the player can see them
  void OnPurchase(const SoftCurrencyItem& item);
  void OnClose();

 private:
  void OnOpen(const OpenTabBoosterStoreMessage& message);
  void OpenFromStore();
  void OpenBoosterStore(float delay);
  void SetupPanel();
  std::vector<SoftCurrencyItem> ItemsNow() const;
  void ShowPacks();
  bool PurchaseItem();  // false: coins are short
  void PressBooster();
  void OpenCoinStorePopup();

  std::shared_ptr<IMessageHub> _hub;
  Ref<TabBoosterStore> _tabBoosterStore;
  BoosterType _type = BoosterType::NONE;
  TabPath _tabPath = TabPath::NONE;
  Shown<std::vector<SoftCurrencyItem>>
      _items;  // the single one, which tells what a pack saves, and the packs
  std::optional<SoftCurrencyItem> _selectedItem;
};
