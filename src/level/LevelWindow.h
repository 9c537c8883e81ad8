// Base of the panels that stand before and after a level: they slide in over a dimmer, and the back key closes them.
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
  // "Level 12", with a crimson frame when it is hard.
  void ShowLevelTitle();

  template <class Message, class... A>
  void Tell(A... a) {
    if (hub) hub->SendMessage(Message(*this, a...));
  }

  Ref<FxLanguage> titleTx;
  Ref<Image> tabIm;  // the frame
  LazySLV<IMessageHub> hub{"Game"};
};
