// The energy system's numbers, read anew from the server's record at each call. The game uses the offers only.
#pragma once

#include "data/records/EnergySystem.h"

class IEnergySystemConfig {
 public:
  virtual ~IEnergySystemConfig() = default;
  virtual int LevelEnergyCost() const = 0;
  virtual int RechargeTime() const = 0;  // seconds for one unit
  virtual int MaxEnergy() const = 0;
  virtual EnergySystemItem EnergyRecharge() const = 0;
  virtual EnergySystemItem UnlimitedEnergy() const = 0;  // its amount in hours
};
