#include "board/boosters/WildBrickConfig.h"

#include "data/PlokConfigurations.h"
#include "data/records/WildBrick.h"
#include "shell/MainManager.h"

static const WildBrick& Prices() { return *MainManager::configurations().WildBrick(); }

// Of overlapping ranges the first counts.
int WildBrickConfig::GetCost(int currentLevel) {
  for (auto& range : Prices().WildBrickLevelCosts)
    if (range.LowerLevel <= currentLevel && currentLevel <= range.UpperLevel) return range.Cost;
  return Prices().DefaultCost;
}

int WildBrickConfig::MediumParticleMatchLength() { return Prices().MediumParticleMatchLength; }
int WildBrickConfig::LargeParticleMatchLength() { return Prices().LargeParticleMatchLength; }
