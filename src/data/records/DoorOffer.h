// The video after a bonus level, which multiplies the coins found there.
#pragma once

#include "data/records/Record.h"

struct DoorOffer : ConfigurationRecord {
  int Multiplier = 0;

  bool operator==(const DoorOffer&) const = default;
  void Bind(auto& f) { f("Multiplier", Multiplier)("versionData", versionData)("segmentId", segmentId); }
};
