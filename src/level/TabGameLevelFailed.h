// The panel after a board that has filled up: once more, or back to the map.
#pragma once

#include "level/LevelWindow.h"

class TabGameLevelFailed final : public LevelWindow {
 public:
  static inline Once<TabGameLevelFailed> Instance;

  void Open(float delay);
  void PlayAgain();
  void CloseX() override;

  // Records a lost attempt: lives, how kind the next one is, statistics. Every way to lose a level runs it
  // once.
  static void ProcessLevelFailure();

  void OnCreate() override { Instance.Claim(*this); }
  void Bind(Fields& f) override;
};
