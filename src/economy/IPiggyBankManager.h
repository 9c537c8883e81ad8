// The piggy bank, which fills with coins while the player wins.
#pragma once

class IPiggyBankManager {
 public:
  virtual ~IPiggyBankManager() = default;
  // Reports back to the popup queue, at once when it can't be shown.
  virtual void OpenPopup(bool showUnlockPopup) = 0;
};
