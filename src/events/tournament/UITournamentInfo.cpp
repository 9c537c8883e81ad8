#include "events/tournament/UITournamentInfo.h"

#include "shell/PopupManager.h"

static const Register<UITournamentInfo> type;

void UITournamentInfo::OpenInPlaceOf(UIPopupWindow& popup) {
  if (!popup.IsOpen()) return;
  ClickSound();
  PopupManager::Instance()->Open(PopupName::UITournamentInfo, Opening{popup.popupName});
  popup.Close();
}

void UITournamentInfo::Open(float delay, const PopupArgs& args) {
  opening = args.Or<Opening>();
  UIPopupWindow::Open(delay, args);
}

void UITournamentInfo::CloseX() {
  if (!IsOpen()) return;
  if (opening.returnTo != PopupName::NONE) PopupManager::Instance()->Open(opening.returnTo);
  UIPopupWindow::CloseX();
}
