// Gives each app event its name and data, and hands it to the tracking sender.
#pragma once

#include <memory>

#include "analytics/IPlokAnalytics.h"
#include "analytics/ITrackingSender.h"

// Keeps no state of its own apart from the sender, so calls don't depend on each other and nothing
// is held back or counted here: calling twice sends twice.
class PlokAnalytics final : public IPlokAnalytics {
 public:
  explicit PlokAnalytics(std::shared_ptr<ITrackingSender> sender) : _trackingSender(std::move(sender)) {}

  void TrackStartGame() override;
  void TrackingRetention(const std::string& eventName) override;
  void TrackTutorialFinished() override;
  void TrackShopReady() override;
  void TrackShopNotReady() override;
  void TrackInAppOpen(int messageId, const std::string& trigger) override;
  void TrackInAppResult(int messageId, const std::string& button) override;
  void TrackInAppBonusRewarded(int messageId, const std::vector<RewardItemConfig>& rewards) override;

 private:
  void TrackInApp(const char* name, int messageId, TrackingData data);

  // Shared with the container's other users. It is used without a check, so it must not be null.
  std::shared_ptr<ITrackingSender> _trackingSender;
};
