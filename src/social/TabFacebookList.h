// The list of friends to send lives to, or to ask for some. One stands on the map and one in the level's
// scene.
#pragma once

#include "shell/StackableWindow.h"

enum class FacebookListType { SEND_LIVES, ASKFOR_LIVES };

class TabFacebookList : public StackableWindow {
 public:
  static inline Once<TabFacebookList> Instance;

  // Who is not connected is invited to connect instead.
  virtual void Open(FacebookListType type, float pause) = 0;
};
