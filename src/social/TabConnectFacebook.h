// The window that connects the game to Facebook, with the gift for liking the page.
#pragma once

#include "shell/StackableWindow.h"

enum class QueueTab;

class TabConnectFacebook : public StackableWindow {
 public:
  static inline Once<TabConnectFacebook> Instance;

  // From the popup queue, to which each reports back.
  virtual void OpenLike() = 0;
  virtual void ShowFacebookConnection(QueueTab tab) = 0;

  virtual void OpenPlayWithFriends(float delay) = 0;
  virtual void FacebookLogoutAsk() = 0;
  virtual void SetLikeCoinsReward(int coinsReward) = 0;  // 0 and below change nothing
};
