// The window that connects the game to Facebook, with the gift for liking the page.
#pragma once

#include "engine/Scene.h"

class TabConnectFacebook : public Component {
 public:
  static inline Once<TabConnectFacebook> Instance;

  virtual void SetLikeCoinsReward(int coinsReward) = 0;  // 0 and below change nothing
};
