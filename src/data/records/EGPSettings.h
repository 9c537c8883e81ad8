// What the out-of-moves popup shows.
#pragma once

#include "data/records/Record.h"

struct EGPSettings : ConfigurationRecord {
  bool isUndoVisible = false;
  bool isWildBrickVisible = false;
  bool isMovesLeftToCompleteLevelVisible = false;
  bool isTotalEGPPurchasersForLevelVisible = false;  // not read
  bool isCelebrationAnimationVisible = false;        // after a continue
  bool isPreScreenAnimationVisible = false;          // before the popup, when little was missing
  bool isSingleLifePurchaseAvailable = false;        // not read
  std::string showPlokieMessageInLevels;             // level numbers with commas

  bool operator==(const EGPSettings&) const = default;
  void Bind(auto& f) {
    f("isUndoVisible", isUndoVisible)("isWildBrickVisible", isWildBrickVisible);
    f("isMovesLeftToCompleteLevelVisible", isMovesLeftToCompleteLevelVisible);
    f("isTotalEGPPurchasersForLevelVisible", isTotalEGPPurchasersForLevelVisible);
    f("isCelebrationAnimationVisible", isCelebrationAnimationVisible);
    f("isPreScreenAnimationVisible", isPreScreenAnimationVisible);
    f("isSingleLifePurchaseAvailable", isSingleLifePurchaseAvailable);
    f("showPlokieMessageInLevels", showPlokieMessageInLevels)("versionData", versionData)("segmentId",
                                                                                          segmentId);
  }
};
