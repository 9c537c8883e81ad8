// Plain events about the stores, apart from the analytics service. Without a receiver nothing is recorded.
#pragma once

#include <functional>
#include <string>

#include "data/PlayerPrefsManager.h"
#include "framework/Json.h"

class EngineAnalytics {
 public:
  struct State {
    std::function<void(const std::string& event, const JsonValue& data)> report;
  };
  static inline State state;

  static void ReportStoreOpenFromGame() { Report("store_open_from_game", {}); }
  static void ReportStoreOpenFromBooster(const std::string& scene, std::string_view booster, int amount, int coinCost) {
    Report("store_open_from_booster", JsonValue::Object({{"scene", scene},
                                                         {"booster", std::string(booster)},
                                                         {"amount", amount},
                                                         {"coinCost", coinCost},
                                                         {"segment", PlayerPrefsManager::state.segment}}));
  }

 private:
  static void Report(const char* event, const JsonValue& data) {
    if (state.report) state.report(event, data);
  }
};
