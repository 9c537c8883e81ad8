// The windows in which something is bought. While one is on the screen, or on its way, coin buttons open no
// other and the clock of a bonus level stands still.
#pragma once

#include "engine/Scene.h"

class IStoreWindow {
 public:
  virtual ~IStoreWindow() = default;
  virtual bool IsClosed() const = 0;  // also no longer moving out

  static bool AnyOpen() {
    for (auto& window : FindAll<IStoreWindow>())
      if (!window->IsClosed()) return true;
    return false;
  }
};
