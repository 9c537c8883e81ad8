// Base of the panels that stand before and after a level: they slide in over a dimmer, and the back key closes them.
#pragma once

#include "framework/MessageHub.h"
#include "framework/ServiceLocator.h"
#include "shell/StackableWindow.h"

class FxFade;
class FxLanguage;
class FxMoveInOutTab;
class Image;

class LevelWindow : public StackableWindow {
 public:
  virtual void CloseX() = 0;  // the red cross
  void RequestClosing() override { CloseX(); }
  void Bind(Fields& f) override;

 protected:
  void SlideIn(float delay);
  void SlideOut();
  // Board and panels around it make way.
  static void ClearTheBoard();
  static void GoTo(const char* scene);  // through the curtain
  // "Level 12", with a crimson frame when it is hard.
  void ShowLevelTitle();

  template <class Message, class... A>
  void Tell(A... a) {
    if (hub) hub->SendMessage(Message(*this, a...));
  }

  bool open = false;  // from SlideIn until the player has answered
  Ref<FxFade> fxFadeToBlack;
  Ref<FxMoveInOutTab> fxMoveInOut;
  Ref<FxLanguage> titleTx;
  Ref<Image> tabIm;  // the frame
  LazySLV<IMessageHub> hub{"Game"};
};
