// What a wild brick costs on a level, and how large its effect is.
#pragma once

class IWildBrickConfig {
 public:
  virtual ~IWildBrickConfig() = default;
  virtual int GetCost(int currentLevel) = 0;  // in coins
  virtual int MediumParticleMatchLength() = 0;
  virtual int LargeParticleMatchLength() = 0;
};

// From the record that the server may change.
class WildBrickConfig final : public IWildBrickConfig {
 public:
  int GetCost(int currentLevel) override;
  int MediumParticleMatchLength() override;
  int LargeParticleMatchLength() override;
};
