// Plain events about stores, screens and balances, for the engine's analytics service alone: they reach
// neither the analytics service nor the event stream. Main thread.
#pragma once

#include <string_view>

enum class StoreType { Soft, Premium };

class EngineAnalytics {
 public:
  static void ReportStoreOpenFromMap();
  static void ReportStoreOpenFromGame();
  static void ReportStoreOpenFromInApp();
  static void ReportStoreOpenFromBooster(std::string_view scene, std::string_view booster, int amount,
                                         int coinCost);
  static void ReportStoreOpenFromEndOfLevelBooster(std::string_view scene, std::string_view booster,
                                                   int amount, int coinCost);
  static void ReportStoreOpenFromContinue(int level, int consecutiveContinues, bool mascotShown,
                                          int hatTrickItems);
  // kind: "refill" or "unlimited".
  static void ReportStoreOpenFromLives(std::string_view scene, int level, std::string_view kind);
  static void ReportScreenVisit(std::string_view screenName, int level, int coins, int multiplier);
  static void ReportStoreItemClick(std::string_view itemId, StoreType storeType = StoreType::Soft);
  static void ReportTournamentResult(int position, int stars, int reward, int level);  // not in use
  static void ReportBalance(int level, int coins, int row, int star, int col, int undo);
};
