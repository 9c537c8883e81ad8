// The window with the requests of friends: lives that they sent, and lives that they ask for.
#pragma once

#include "engine/Scene.h"
#include "shell/StackableWindow.h"

class TabFacebookNotifications : public StackableWindow {
 public:
  static inline Once<TabFacebookNotifications> Instance;

  virtual void Open() = 0;
};
