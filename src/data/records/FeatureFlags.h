// The switches of optional features. The shipped file decides what a new game without network has.
#pragma once

#include "data/records/Record.h"

struct FeatureFlags : ConfigurationRecord {
  bool chase = false;                   // the medal hunt along the map
  bool dash = false;                    // the race against other players
  bool inapps = false;                  // not read
  bool nonBlockingEndFlow = false;      // the newer out-of-moves panels
  bool singlePurchaseBoosters = false;  // boosters are sold one by one
  bool useEnergySystem = false;         // energy in place of lives
  bool useSellSingleLife = false;
  bool configurableCalendar = false;  // the newer daily rewards
  bool clientEventStream = false;
  bool piggyBank = false;
  bool shopRewards = false;  // free gifts in the coin store
  bool hatTrick = false;
  bool iOSTrackingPopUp = false;  // not read on this platform

  bool operator==(const FeatureFlags&) const = default;
  void Bind(auto& f) {
    f("chase", chase)("dash", dash)("inapps", inapps)("nonBlockingEndFlow", nonBlockingEndFlow);
    f("singlePurchaseBoosters", singlePurchaseBoosters)("useEnergySystem", useEnergySystem);
    f("useSellSingleLife", useSellSingleLife)("configurableCalendar", configurableCalendar);
    f("clientEventStream", clientEventStream)("piggyBank", piggyBank)("shopRewards", shopRewards);
    f("hatTrick", hatTrick)("iOSTrackingPopUp", iOSTrackingPopUp);
    f("versionData", versionData)("segmentId", segmentId);
  }
};
