// App events: the player's way through the game and its messages, for those who advertise it. All reach the
// event stream, the retention days also the attribution service. Main thread.
#pragma once

#include <string>
#include <vector>

struct RewardItemConfig;

class IPlokAnalytics {
 public:
  virtual ~IPlokAnalytics() = default;
  virtual void TrackStartGame() = 0;
  virtual void TrackingRetention(const std::string& eventName) = 0;  // "d2Retention", "d7Retention"
  virtual void TrackTutorialFinished() = 0;                          // the lessons of the first levels
  virtual void TrackShopReady() = 0;
  virtual void TrackShopNotReady() = 0;
  virtual void TrackInAppOpen(int messageId, const std::string& trigger) = 0;
  virtual void TrackInAppResult(int messageId, const std::string& button) = 0;
  virtual void TrackInAppBonusRewarded(int messageId, const std::vector<RewardItemConfig>& rewards) = 0;
};
