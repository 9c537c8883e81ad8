#include "shell/UIPopupWindow.h"

void UIPopupWindow::Bind(Fields& f) {
  StackableWindow::Bind(f);
  f("popupName", popupName)("overScenes", overScenes)("Close", &UIPopupWindow::Close);
}

void UIPopupWindow::Open(float delay, const PopupArgs&) {
  Enter(delay);
  SetEnabled(true);
}

void UIPopupWindow::Close() {
  SetEnabled(false);
  Leave();
}

void UIPopupWindow::CloseX() {
  if (!IsOpen()) return;
  ClickCloseSound();
  Close();
}
