/*
 * Turns each call into an event name with a list of text pairs and passes it to the tracking
 * sender. Events without details go there directly with an empty list, while those about in-app
 * messages pass through TrackInApp, which adds the message id.
 */
#include "analytics/app/PlokAnalytics.h"

#include <fmt/format.h>

#include "data/Goods.h"

void PlokAnalytics::TrackStartGame() { _trackingSender->SendAnalyticsMessage("start_game", {}); }
void PlokAnalytics::TrackTutorialFinished() { _trackingSender->SendAnalyticsMessage("finish_tutorial", {}); }
// The name goes through unchanged, and AppsFlyerSender compares it letter by letter: one other
// than its two retention names reaches the event stream only.
void PlokAnalytics::TrackingRetention(const std::string& eventName) {
  _trackingSender->SendAnalyticsMessage(eventName, {});
}

void PlokAnalytics::TrackShopReady() { _trackingSender->SendAnalyticsMessage("shopReady", {}); }
void PlokAnalytics::TrackShopNotReady() { _trackingSender->SendAnalyticsMessage("shopNotReady", {}); }

void PlokAnalytics::TrackInAppOpen(int messageId, const std::string& trigger) {
  TrackInApp("in_app_open", messageId, {{"message_trigger", trigger}});
}

void PlokAnalytics::TrackInAppResult(int messageId, const std::string& button) {
  TrackInApp("in_app_popup_button", messageId, {{"button", button}});
}

void PlokAnalytics::TrackInAppBonusRewarded(int messageId, const std::vector<RewardItemConfig>& rewards) {
  TrackingData data;
  // Numbers the keys from 0, so two rewards give r_type_0, r_amount_0, r_type_1, r_amount_1.
  // Without rewards only the id is sent.
  for (std::size_t i = 0; i < rewards.size(); i++) {
    data.emplace_back(fmt::format("r_type_{}", i), EnumName(rewards[i].Sku));
    data.emplace_back(fmt::format("r_amount_{}", i), std::to_string(rewards[i].Amount));
  }
  TrackInApp("in_app_popup_reward", messageId, std::move(data));
}

void PlokAnalytics::TrackInApp(const char* name, int messageId, TrackingData data) {
  // Put in front, so that the id comes first whatever the caller added.
  data.emplace(data.begin(), "in_app_id", std::to_string(messageId));
  _trackingSender->SendAnalyticsMessage(name, data);
}
