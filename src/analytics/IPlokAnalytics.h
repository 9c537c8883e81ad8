// Events about the player's way through the game, for those who advertise it.
#pragma once

#include <string>

class IPlokAnalytics {
 public:
  virtual ~IPlokAnalytics() = default;
  virtual void TrackStartGame() = 0;
  virtual void TrackTutorialFinished() = 0;  // the lessons of the first levels
  virtual void TrackingRetention(const std::string& eventName) = 0;  // "d2Retention", "d7Retention"
};
