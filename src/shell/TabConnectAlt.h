// The window of messages about the connection, with the gifts for rating and recommending the game.
#pragma once

#include "engine/Scene.h"

class TabConnectAlt : public Component {
 public:
  static inline Once<TabConnectAlt> Instance;

  // Amounts of 0 and below change nothing.
  virtual void SetRateCoinsReward(int coinsReward) = 0;
  virtual void SetRecommendCoinsReward(int coinsReward) = 0;
};
