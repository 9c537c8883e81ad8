// While the game is out of sight it has the system remind the player: when all lives are back, and of the
// daily reward at noon of the next day. The switch for alerts in the lives store turns both off.
#pragma once

#include "engine/Component.h"
#include "framework/ServiceLocator.h"

class INotifier;

class LocalNotificationsManager final : public Component {
 public:
  void OnPause(bool paused) override;

 private:
  void CreateNotifications();
  void ClearNotifications();
  void Schedule(std::int64_t secondsFromNow, std::string_view tag, const char* notificationId);

  LazySLV<INotifier> _notifier;
  bool livesNotificationSet = false;
};
