// Points at a booster when the player seems stuck. The panels of each attempt at a level hold one; built in
// boosters/BoosterHintSystem.h.
#pragma once

class IBoosterHintSystem {
 public:
  virtual ~IBoosterHintSystem() = default;
  virtual void Init() = 0;  // a level begins
};
