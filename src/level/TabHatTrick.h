// Shows the magic hat with the blasters that wins in a row have put into it. After a win it comes and goes by
// itself, and the newest blaster appears in it; opened from the map it waits for its button.
#pragma once

#include "shell/StackableWindow.h"

class Button;
class FxPopInOut;

class TabHatTrick final : public StackableWindow {
 public:
  static inline Once<TabHatTrick> Instance;

  void CheckIfShowLastItemInTransition();  // at a win, before the hat grows
  void Open();
  void Continue();
  void RequestClosing() override { Continue(); }

  bool showInTransition = false;  // it is due after the victory popup

  void OnCreate() override;
  void Bind(Fields& f) override;

 private:
  Routine Show();
  void Celebrate(Ref<SceneObject> item);
  void OnFadeIn();

  std::vector<Ref<SceneObject>> items;  // row, star, column
  Ref<FxPopInOut> buttonInOut, headInOut, infoInOut;
  Ref<Button> button;
  bool showLastItemInTransition = false;
};
