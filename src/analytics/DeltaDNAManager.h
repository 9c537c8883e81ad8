// The game's one gateway to the analytics service: a function for each kind of event, which anybody may call
// on the main thread. Events also go to the event stream. With `enableDeltaDNA` off nothing is recorded.
// Tests see what was recorded with tests/Recorded.h.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

enum class BuyType;
enum class TabPath;
struct Bundle;
struct MissionEvent;

// Where a store was opened from.
enum class SHOP_OPEN_SOURCE {
  Map,
  Game,
  InApp,
  Booster,
  EndOfLevelBooster,
  Continue,
  Lives,
  SingleLifeInPlayButton
};
enum class EventSocialAction { LOGIN, LOGOUT, SHARE, ASK, SEND, LOAD, LIKE };
enum class VideoAdName { ExtraLife, StartLevel, CoinOfferVideo, DoubleUpReward };

struct DeltaDNAState {
  bool initialized = false;  // the start-up step has run
  std::string userID;        // the service's name for the player; empty without one
  std::string countryCode;   // where the service finds the player, two capitals; empty without one
  std::vector<std::int64_t> segmentIds;
};

class DeltaDNAManager {
 public:
  static inline DeltaDNAState state;

  static bool IsInitialized() { return state.initialized; }
  // The groups that the server put the player in; an empty list changes nothing.
  static void SetSegments(std::vector<std::int64_t> segmentIds);

  // ---- The start, consents and the login
  static void EventSceneLoaded(float gameLoadTime);     // seconds from the launch to the title
  static void EventCCPA(const std::string& ccpaState);  // "true" or "false"
  // Recorded even while analytics are off. Neither this nor the next reaches the event stream.
  static void iOSTrackingEnabled(bool enabled, const std::string& message, const std::string& consentType);
  // A step of the way from the login to the player's data. Any thread.
  static void EventLoginFlow(const std::string& flowStage, bool hasPassed,
                             const std::string& errorMessage = {});
  static void EventAppsFlyerAttribution(const std::string& conversionData);  // a JSON object

  // ---- One attempt at a level
  static void EventMissionStarted(const MissionEvent& mission);
  static void EventMissionCompleted(const MissionEvent& mission);
  static void EventMissionFailed(const MissionEvent& mission);
  static void EventMissionContinue(const MissionEvent& mission, bool adviceShown);
  static void EventUseCombine(bool accepted);  // the answer to the offer of help with matches

  // ---- Goods, stores and the calendar
  static void EventTransactionReward(const std::string& transactionName, const Bundle& products);
  static void EventTransactionSpentCoins(BuyType item, int amount, int cost, TabPath tabPath,
                                         bool playingInPlokiDash);
  static void EventDoorOfferReward(int coinsEarned, int totalCoins);
  // "customADRequest"; then "customADServed" and "customADWin", or "customADFail".
  static void EventVideoReward(const std::string& eventName, VideoAdName placement);
  static void EventOpenShop(SHOP_OPEN_SOURCE source);
  static void EventCalendarClaimed(const Bundle& received, const Bundle& missed, int day, bool adAvailable,
                                   bool adWatched, bool hidden);
  static void EventCalendarMissedDay(int day, int missedDays, int catchUpsUsed, bool purchased);

  // ---- Other players
  // Nothing for a player without a social id. Item and name count for SHARE only.
  static void EventSocialAction(::EventSocialAction action, const std::string& itemId = {},
                                const std::string& shareName = {});
  static void PlokieDashTournamentEvent(const std::string& raceId, const std::string& playerId,
                                        const std::string& status);  // "START", "END"
};
