// General settings of the game.
#pragma once

#include "data/records/Record.h"

struct GameSettingsConfig : ConfigurationRecord {
  int livesDefault = 5;
  int livesDefaultRestoreTimeInSeconds = 180;
  int coinOfferCoins = 204;
  int coinOfferNextLevelOffset = 120;
  int storeOfferNextLevelOffset = 90;
  int levelsUntilInfiniteLivesContinueBonus = 105;
  int scoreChestDivisor = 25000;

  bool operator==(const GameSettingsConfig&) const = default;
  void Bind(auto& f) {
    f("livesDefault", livesDefault)("livesDefaultRestoreTimeInSeconds", livesDefaultRestoreTimeInSeconds);
    f("coinOfferCoins", coinOfferCoins)("coinOfferNextLevelOffset", coinOfferNextLevelOffset);
    f("storeOfferNextLevelOffset", storeOfferNextLevelOffset);
    f("levelsUntilInfiniteLivesContinueBonus", levelsUntilInfiniteLivesContinueBonus);
    f("scoreChestDivisor", scoreChestDivisor)("versionData", versionData)("segmentId", segmentId);
  }
};
