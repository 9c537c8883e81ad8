// What a wild brick costs on a level, and from how many joined bricks on its explosion is a larger one.
#pragma once

class IWildBrickConfig {
 public:
  virtual ~IWildBrickConfig() = default;
  virtual int GetCost(int currentLevel) = 0;  // in coins
  virtual int MediumParticleMatchLength() = 0;
  virtual int LargeParticleMatchLength() = 0;
};
