// The gateway to the analytics service. Without one nothing is recorded.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

enum class BuyType;
enum class TabPath;
struct Bundle;
struct MissionEvent;

// Where a store was opened from.
enum class SHOP_OPEN_SOURCE { Map, Game, InApp, Booster, EndOfLevelBooster, Continue, Lives, SingleLifeInPlayButton };

struct DeltaDNAState {
  bool initialized = false;  // the service has started
  std::string userID;        // the service's name for the player; empty without one
  std::vector<std::int64_t> segmentIds;
  std::function<void(const std::string& stage, bool passed, const std::string& error)> loginFlow;
  std::function<void(const std::string& transactionName, const Bundle& products)> reward;
  std::function<void(BuyType item, int amount, int cost, TabPath tabPath, bool playingInPlokiDash)> spentCoins;
  std::function<void(float gameLoadTime)> sceneLoaded;
  std::function<void(const std::string& ccpaState)> ccpa;
  std::function<void(bool trackingEnabled, const std::string& iDFAPopUpMessage, const std::string& consentType)> tracking;
  std::function<void(const char* event, const MissionEvent& mission)> mission;
  std::function<void(SHOP_OPEN_SOURCE source)> openShop;
  std::function<void(bool accepted)> useCombine;
};

class DeltaDNAManager {
 public:
  static inline DeltaDNAState state;

  // A step of the way from the login to the player's data.
  static void EventLoginFlow(const std::string& flowStage, bool hasPassed,
                             const std::string& errorMessage = {}) {
    if (state.loginFlow) state.loginFlow(flowStage, hasPassed, errorMessage);
  }
  // Goods that the player was given, and coins that were spent.
  static void EventTransactionReward(const std::string& transactionName, const Bundle& products) {
    if (state.reward) state.reward(transactionName, products);
  }
  static void EventTransactionSpentCoins(BuyType item, int amount, int cost, TabPath tabPath, bool playingInPlokiDash) {
    if (state.spentCoins) state.spentCoins(item, amount, cost, tabPath, playingInPlokiDash);
  }
  // How long the game took from its launch to the title, in seconds.
  static void EventSceneLoaded(float gameLoadTime) {
    if (state.sceneLoaded) state.sceneLoaded(gameLoadTime);
  }
  // The player's answer about the sale of personal data: "true" or "false".
  static void EventCCPA(const std::string& ccpaState) {
    if (state.ccpa) state.ccpa(ccpaState);
  }
  static void iOSTrackingEnabled(bool enabled, const std::string& message, const std::string& consentType) {
    if (state.tracking) state.tracking(enabled, message, consentType);
  }
  // One attempt at a level.
  static void EventMissionStarted(const MissionEvent& mission) { Mission("missionStarted", mission); }
  static void EventMissionCompleted(const MissionEvent& mission) { Mission("missionCompleted", mission); }
  static void EventMissionFailed(const MissionEvent& mission) { Mission("missionFailed", mission); }
  static void EventOpenShop(SHOP_OPEN_SOURCE source) {
    if (state.openShop) state.openShop(source);
  }
  // The player's answer to the offer of help with matches.
  static void EventUseCombine(bool accepted) {
    if (state.useCombine) state.useCombine(accepted);
  }
  // The groups that the server put the player in; an empty list changes nothing.
  static void SetSegments(std::vector<std::int64_t> segmentIds) {
    if (!segmentIds.empty()) state.segmentIds = std::move(segmentIds);
  }

 private:
  static void Mission(const char* event, const MissionEvent& mission) {
    if (state.mission) state.mission(event, mission);
  }
};
