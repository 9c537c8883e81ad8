/*
 * Holds a list of messages in memory and writes all of it to one preference key after each change.
 * Messages() loads it at first use.
 */
#include "analytics/app/TrackingSaves.h"

#include "engine/Prefs.h"
#include "framework/HybridDebug.h"
#include "framework/Json.h"

namespace {
constexpr const char* TrackingSaveKey = "trackingSaves";
constexpr std::size_t TrackingLimit = 50;
}  // namespace

void TrackingSaves::StoreAnalyticsMessage(StoredAnalyticsMessage message) {
  // With 50 held, the 51st is dropped and the older ones stay.
  if (Messages().size() >= TrackingLimit) return;
  Messages().push_back(std::move(message));
  SaveAnalytics();
}

void TrackingSaves::ClearStoredMessages() {
  // Fills the optional without loading first, as the old list is discarded anyway. SaveAnalytics
  // needs it filled.
  _storedAnalytics.emplace();
  SaveAnalytics();
}

std::vector<StoredAnalyticsMessage>& TrackingSaves::Messages() {
  if (!_storedAnalytics) {
    HybridDebug::AddHistory("Tracking saves, load analytics message");
    FromJson(Prefs::GetString(TrackingSaveKey), _storedAnalytics.emplace());  // unreadable counts as empty
  }
  return _storedAnalytics->messages;
}

void TrackingSaves::SaveAnalytics() {
  HybridDebug::AddHistory("Tracking saves, save analytics message");
  Prefs::SetString(TrackingSaveKey, ToJson(*_storedAnalytics));
}
