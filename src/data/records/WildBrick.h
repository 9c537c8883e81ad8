// What a wild brick costs on which levels, and from how many bricks on its match looks big.
#pragma once

#include "data/records/Record.h"

struct WildBrickLevelCost {
  int Cost = 0;                        // coins
  int LowerLevel = 0, UpperLevel = 0;  // level numbers, both included
  bool operator==(const WildBrickLevelCost&) const = default;
  void Bind(auto& f) { f("Cost", Cost)("LowerLevel", LowerLevel)("UpperLevel", UpperLevel); }
};

struct WildBrick : ConfigurationRecord {
  int DefaultCost = 0;  // where no range applies
  int MediumParticleMatchLength = 0, LargeParticleMatchLength = 0;
  std::vector<WildBrickLevelCost> WildBrickLevelCosts;  // the first that fits counts

  bool IsConsumable() const { return !WildBrickLevelCosts.empty(); }
  bool operator==(const WildBrick&) const = default;
  void Bind(auto& f) {
    f("DefaultCost", DefaultCost)("MediumParticleMatchLength", MediumParticleMatchLength);
    f("LargeParticleMatchLength", LargeParticleMatchLength)("WildBrickLevelCosts", WildBrickLevelCosts);
    f("versionData", versionData)("segmentId", segmentId);
  }
};
