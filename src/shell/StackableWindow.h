// Base of every window: popups, and the panels whose names begin with Tab. The open ones stand on a stack; the back key asks
// the top one to close, and each decides itself how.
#pragma once

#include "engine/Scene.h"

class StackableWindow : public Component {
 public:
  void StackWindow();    // on top, unless it is in the stack already
  void UnstackWindow();
  virtual void RequestClosing() = 0;

  static void ClickSound();
  static void ClickCloseSound();
};
