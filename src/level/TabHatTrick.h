// The window that shows what the player's wins in a row have put into the hat.
#pragma once

#include "shell/StackableWindow.h"

class TabHatTrick : public StackableWindow {
 public:
  static inline Once<TabHatTrick> Instance;

  virtual void Open() = 0;
};
