#include "analytics/EngineAnalytics.h"

#include "analytics/AnalyticsSink.h"
#include "data/PlayerPrefsManager.h"

namespace {

// Events with data also tell the installation's segment.
void Report(std::string_view name, std::initializer_list<JsonValue::Member> values = {},
            Outlet outlet = Outlet::ENGINE) {
  JsonValue data;
  if (values.size() > 0) {
    data = JsonValue::Object(values);
    data.Set("segment", PlayerPrefsManager::state.segment);
  }
  AnalyticsSink::Record({outlet, std::string(name), std::move(data)});
}

void ReportBooster(const char* name, std::string_view scene, std::string_view booster, int amount,
                   int coinCost) {
  Report(name, {{"scene", scene}, {"booster", booster}, {"amount", amount}, {"coinCost", coinCost}});
}

// The sign doesn't count as a digit: "-005".
std::string Padded(int number, int digits) { return fmt::format("{:0{}}", number, digits + (number < 0)); }

}  // namespace

void EngineAnalytics::ReportStoreOpenFromMap() { Report("store_open_from_map"); }
void EngineAnalytics::ReportStoreOpenFromGame() { Report("store_open_from_game"); }
void EngineAnalytics::ReportStoreOpenFromInApp() { Report("store_open_from_in_app_message"); }

void EngineAnalytics::ReportStoreOpenFromBooster(std::string_view scene, std::string_view booster, int amount,
                                                 int coinCost) {
  ReportBooster("store_open_from_booster", scene, booster, amount, coinCost);
}

void EngineAnalytics::ReportStoreOpenFromEndOfLevelBooster(std::string_view scene, std::string_view booster,
                                                           int amount, int coinCost) {
  ReportBooster("store_open_from_end_of_level_booster", scene, booster, amount, coinCost);
}

void EngineAnalytics::ReportStoreOpenFromContinue(int level, int consecutiveContinues, bool mascotShown,
                                                  int hatTrickItems) {
  Report("store_open_from_continue", {{"level", level},
                                      {"consecutiveContinues", consecutiveContinues},
                                      {"bunny", mascotShown},
                                      {"hatTrickItems", hatTrickItems}});
}

void EngineAnalytics::ReportStoreOpenFromLives(std::string_view scene, int level, std::string_view kind) {
  Report("store_open_from_lives", {{"scene", scene}, {"level", level}, {"refillOrUnlimited", kind}});
}

void EngineAnalytics::ReportScreenVisit(std::string_view screenName, int level, int coins, int multiplier) {
  Report(screenName, {{"level", level}, {"coins", coins}, {"multiplier", multiplier}}, Outlet::SCREEN_VISIT);
}

void EngineAnalytics::ReportStoreItemClick(std::string_view itemId, StoreType storeType) {
  AnalyticsSink::Record(
      {Outlet::STORE_ITEM, std::string(itemId), JsonValue::Object({{"type", EnumName(storeType)}})});
}

void EngineAnalytics::ReportTournamentResult(int position, int stars, int reward, int level) {
  Report("tournament_result",
         {{"position", position}, {"stars", stars}, {"reward", reward}, {"level", level}});
}

void EngineAnalytics::ReportBalance(int level, int coins, int row, int star, int col, int undo) {
  const auto& prefs = PlayerPrefsManager::state;
  Report("balancev2", {{"level", Padded(level, 4)},
                       {"coins", Padded(coins, 5)},
                       {"row", Padded(row, 3)},
                       {"star", Padded(star, 3)},
                       {"col", Padded(col, 3)},
                       {"undo", Padded(undo, 3)},
                       {"facebookId", prefs.facebookID},
                       {"payer", Padded(prefs.purchaseIAPCount, 3)}});
}
