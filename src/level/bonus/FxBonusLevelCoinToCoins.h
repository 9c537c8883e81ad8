// The coin of a bonus level flies to the coin counter and is counted there.
#pragma once

#include "fx/Effect.h"

class FxBonusLevelCoinToCoins final : public Effect {
 public:
  void Init(int newCoins);
  void OnUpdate() override;

 private:
  Vec2 pI, pF;
  float lerp = 0;
  int coins = 1;
  bool reduce = true;
};
