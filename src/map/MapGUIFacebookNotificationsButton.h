// The map's button for requests of friends, with the number of those that wait.
#pragma once

#include "engine/Scene.h"

class MapGUIFacebookNotificationsButton : public Component {
 public:
  static inline Once<MapGUIFacebookNotificationsButton> Instance;

  virtual void CountNotifications() = 0;
};
