// Explains the star tournament, and leads back to the popup that it was opened from.
#pragma once

#include "shell/UIPopupWindow.h"

class UITournamentInfo final : public UIPopupWindow {
 public:
  static void OpenInPlaceOf(UIPopupWindow& popup);

  void Open(float delay, const PopupArgs& args) override;
  void CloseX() override;

 private:
  struct Opening {
    PopupName returnTo = PopupName::NONE;
  };
  Opening opening;
};
