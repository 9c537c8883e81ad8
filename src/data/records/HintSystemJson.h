// When the game points at a booster or at a match.
#pragma once

#include "data/records/Record.h"

struct HintSystemJson : ConfigurationRecord {
  float BoosterIdleTime = 0;       // seconds without a move until a booster is hinted at
  int BoosterMinimumMatches = 0;   // moves in a row without a match until then
  float StandardHintIdleTime = 0;  // seconds until the marks of a possible match glow

  bool operator==(const HintSystemJson&) const = default;
  void Bind(auto& f) {
    f("BoosterIdleTime", BoosterIdleTime)("BoosterMinimumMatches", BoosterMinimumMatches);
    f("StandardHintIdleTime", StandardHintIdleTime)("versionData", versionData)("segmentId", segmentId);
  }
};
