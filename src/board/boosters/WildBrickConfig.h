// The wild brick's prices and sizes, from the record that the server may change.
#pragma once

#include "board/IWildBrickConfig.h"

class WildBrickConfig final : public IWildBrickConfig {
 public:
  int GetCost(int currentLevel) override;
  int MediumParticleMatchLength() override;
  int LargeParticleMatchLength() override;
};
