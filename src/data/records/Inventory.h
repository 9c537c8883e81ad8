// The player's goods. The game reads them through MainManager, and gives and pays through Wallet.
#pragma once

#include "data/records/Record.h"

struct Inventory : ProgressRecord {
  int coins = 0;
  int undo = 0, row = 0, star = 0, col = 0, wildBricks = 0;  // below 0: not unlocked yet
  int piggyBankBalance = 0;

  // The device's goods when they changed since the two last met, else the most of each.
  Inventory Merge(std::int64_t localVersion, std::int64_t serverVersion, const Inventory& server) const;
  void Reset();
  Inventory Clone() const;  // the goods with their times
  void Bind(auto& f) {
    f("coins", coins)("undo", undo)("row", row)("star", star)("col", col)("wildBricks", wildBricks);
    f("piggyBankBalance", piggyBankBalance)("versionData", versionData);
    BaseClientServerStoredData::Bind(f);
  }
};
