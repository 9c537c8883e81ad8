// Fills the piggy bank, opens its popup and hands its product to the purchase. The balance stands beside the
// coins in the player's inventory, so that one save moves it from the one to the other.
#pragma once

#include <optional>

#include "economy/IPiggyBankManager.h"
#include "framework/MessageHub.h"
#include "framework/ServiceLocator.h"
#include "store/ProductStore.h"

class IPurchaser;
class IStoreCatalogue;
struct PiggyBankUpdateMessage;

class PiggyBankManager final : public IPiggyBankManager, public Tracked {
 public:
  explicit PiggyBankManager(std::shared_ptr<IMessageHub> hub);

  int MaxBalance() const override;
  int CurrentBalance() const override;
  int UnlockedOnLevel() const override;
  int MinimumBreakPoint() const;
  bool IsPurchasable() const override { return CurrentBalance() >= MinimumBreakPoint(); }
  bool ShouldShowMapUI() const override;
  bool ShouldShowGameUI() const override;
  int GetCoinsEarned(PiggyBankSource source, int boostersUsed, int doorCoins) const override;
  int BonusLevelCoins() const override { return bonusLevelCoins; }
  void ResetBonusLevelCoins() override { bonusLevelCoins = 0; }

  void OpenPopup(bool showUnlockPopup) override;
  bool PiggyBankClicked();  // true: a purchase has begun
  int Break(int paid = 0) override;
  void Reset() { SetBalance(0); }

  bool ShowUnlockPopup() const { return showUnlockPopup; }
  const std::optional<ProductStore>& Product() const { return product; }  // as the last opening found it

 private:
  void OnUpdate(const PiggyBankUpdateMessage& message);
  void SetBalance(std::int64_t coins);

  std::shared_ptr<IMessageHub> _hub;
  LazySLV<IStoreCatalogue> _catalogue;
  LazySLV<IPurchaser> _purchaser;
  std::optional<ProductStore> product;
  int bonusLevelCoins = 0;
  bool showUnlockPopup = false;
};
