// A window in which something is bought for coins. While the player fetches some, it waits out of sight but
// stays open, so that the map's buttons stay away.
#pragma once

#include "shell/StackableWindow.h"
#include "store/IStoreWindow.h"

class SlidingStore : public StackableWindow, public IStoreWindow {
 public:
  void SlideIn(float delay);
  void SlideAway();
  bool TakesTaps() const { return IsOpen() && !away && panel->HasArrived(); }  // not while it slides
  bool IsClosed() const override { return !IsOpen(); }

 private:
  bool away = false;
};
