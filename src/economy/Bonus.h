// Goods that the backend holds for a player, as its bonus service sends them.
#pragma once

#include <cstdint>
#include <vector>

#include "framework/Json.h"

struct SkuUnit {
  std::int64_t SkuId = 0;
  JsonValue SkuData;  // "amount" says how many
  void Bind(auto& f) { f("skuId", SkuId)("skuData", SkuData); }
};

struct BonusBase {
  std::int64_t Id = 0, BonusTypeId = 0;
  std::int64_t ActiveFromTs = 0, ActiveToTs = 0, CreatedTs = 0;  // in the backend's unit
  JsonValue AdditionalData;
  void Bind(auto& f) {
    f("id", Id)("bonusTypeId", BonusTypeId)("activeFromTs", ActiveFromTs)("activeToTs", ActiveToTs);
    f("createdTs", CreatedTs)("additionalData", AdditionalData);
  }
};

struct Bonus : BonusBase {
  std::vector<SkuUnit> SkuUnits;
  void Bind(auto& f) {
    BonusBase::Bind(f);
    f("skuUnits", SkuUnits);
  }
};
