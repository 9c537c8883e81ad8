// Asks whether to leave the game. The back key opens it where no window is open, and closes it again.
#pragma once

#include "shell/StackableWindow.h"

class TabAndroidExitApp final : public StackableWindow {
 public:
  static inline Once<TabAndroidExitApp> Instance;

  void Open();
  void Close() { Leave(); }
  void ExitApp();
  void RequestClosing() override { Close(); }

  void OnCreate() override { Instance.Claim(*this); }
  void Bind(Fields& f) override;
};
