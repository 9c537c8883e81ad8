// Tells the player that a race's prize could not be fetched, and that it isn't lost. It lives in the map's
// scene.
#pragma once

#include "shell/StackableWindow.h"

class TabReloadClaim final : public StackableWindow {
 public:
  static inline Once<TabReloadClaim> Instance;

  void Open() { Enter(0.25f); }
  void Close() { Leave(); }
  void ExitApp();
  void RequestClosing() override { Close(); }

  void OnCreate() override { Instance.Claim(*this); }
  void Bind(Fields& f) override;
};
