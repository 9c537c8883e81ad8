// Asks whether the player really wants to leave a running level. Before the first throw nobody asks, and the
// life comes back.
#pragma once

#include "level/LevelWindow.h"

class TabGameLevelQuit final : public LevelWindow {
 public:
  static inline Once<TabGameLevelQuit> Instance;

  void Open(float pause);
  void Yes();
  void No();
  void CloseX() override;

  void OnCreate() override { Instance.Claim(*this); }
  void Bind(Fields& f) override;

 private:
  void LeaveUnasked();
};
