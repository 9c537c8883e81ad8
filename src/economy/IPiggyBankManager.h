// The piggy bank, which fills with coins while the player wins (PiggyBankUpdateMessage) and is broken for
// money.
#pragma once

enum class PiggyBankSource;

class IPiggyBankManager {
 public:
  virtual ~IPiggyBankManager() = default;

  virtual int MaxBalance() const = 0;
  virtual int CurrentBalance() const = 0;
  virtual int UnlockedOnLevel() const = 0;  // a level number
  virtual bool IsPurchasable() const = 0;
  virtual bool ShouldShowMapUI() const = 0;   // from the level that unlocks it
  virtual bool ShouldShowGameUI() const = 0;  // from the one after: then it fills
  virtual int GetCoinsEarned(PiggyBankSource source, int boostersUsed, int doorCoins) const = 0;
  // Of the last bonus level, until they have flown into the map's button.
  virtual int BonusLevelCoins() const = 0;
  virtual void ResetBonusLevelCoins() = 0;

  // Reports back to the popup queue, at once when it can't be shown.
  virtual void OpenPopup(bool showUnlockPopup) = 0;
  // Its product has been paid, wherever that was: the balance becomes the player's coins, in one save. Gives
  // their number. By the time of a late delivery it may hold less than was `paid` for.
  virtual int Break(int paid = 0) = 0;
};
