#include "shell/UIPopupWindow.h"

#include "fx/FxFade.h"
#include "fx/SwingFx.h"
#include "fx/WindowFx.h"
#include "map/MapGUI.h"

void UIPopupWindow::Bind(Fields& f) {
  f("popupName", popupName)("m_fxFadeToBlack", m_fxFadeToBlack)("m_fxMoveInOut", m_fxMoveInOut);
  f("m_fxMoveInOutRadial", m_fxMoveInOutRadial)("m_hideMapUI", m_hideMapUI)("m_stack", m_stack);
  f("CloseX", &UIPopupWindow::CloseX)("Close", &UIPopupWindow::Close);
}

void UIPopupWindow::Open(float delay, const PopupArgs&) {
  if (m_fxFadeToBlack) m_fxFadeToBlack->FadeIn(delay);
  if (m_fxMoveInOut) m_fxMoveInOut->Open(delay);
  if (m_fxMoveInOutRadial) m_fxMoveInOutRadial->MoveIn(delay);
  if (m_hideMapUI && MapGUI::Instance) MapGUI::Instance->Close(delay);
  if (m_stack) StackWindow();
  SetEnabled(true);
  m_isOpen = true;
}

void UIPopupWindow::Close() {
  if (m_fxFadeToBlack) m_fxFadeToBlack->FadeOut();
  if (m_fxMoveInOut) m_fxMoveInOut->Close();
  if (m_fxMoveInOutRadial) m_fxMoveInOutRadial->MoveOut();
  if (m_hideMapUI && MapGUI::Instance) MapGUI::Instance->Open(0);
  if (m_stack) UnstackWindow();
  SetEnabled(false);
  m_isOpen = false;
}

void UIPopupWindow::CloseX() {
  ClickCloseSound();
  Close();
}
