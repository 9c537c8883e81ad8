// Asks whether the player really wants to leave a running level; where a hat trick is at stake, the rabbit
// asks once more. Who has nothing to lose is not asked, and before the first throw the life comes back.
#pragma once

#include "level/LevelWindow.h"

class TabGameLevelQuit final : public LevelWindow {
 public:
  static inline Once<TabGameLevelQuit> Instance;

  void Open(float pause);
  void Yes();
  void No();
  void CloseX() override;
  // The board plays on under the question, and may come to its own end.
  bool GoOn();        // takes the question back; false: it wasn't open
  void LevelEnded();  // and it isn't asked again

  void OnCreate() override { Instance.Claim(*this); }
  void Bind(Fields& f) override;

 private:
  void LeaveUnasked();

  Ref<FxLanguage> infoTx;
  bool hasHatTrickOn = false, bunnyShowed = false, levelEnded = false;
};
