// Base of the windows that stand before and after a level: what they have in common in leaving the board, and
// the level's title.
#pragma once

#include "framework/MessageHub.h"
#include "framework/ServiceLocator.h"
#include "shell/StackableWindow.h"

class FxLanguage;
class Image;

class LevelWindow : public StackableWindow {
 public:
  void Bind(Fields& f) override;

 protected:
  // Board and panels around it make way.
  static void ClearTheBoard();
  static void GoTo(const char* scene);  // through the curtain
  static void LeaveToDash();            // the race takes the level back, and shows the map
  // Before Enter, for a window that the board opens: the player may be in the settings or a store just then.
  // These are drawn above it, and so they keep the back key.
  void StackBeneath();
  // "Level 12", with a crimson frame when it is hard.
  void ShowLevelTitle();

  template <class Message, class... A>
  void Tell(A... a) {
    if (hub) hub->SendMessage(Message(*this, a...));
  }

  Ref<FxLanguage> titleTx;
  Ref<Image> tabIm, relieveIm;  // the frame, and the plate at its top
  LazySLV<IMessageHub> hub{"Game"};
};
