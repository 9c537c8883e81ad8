#include "shell/UIGenericPopUp.h"

#include "fx/FxLanguage.h"

static const Register<UIGenericPopUp> type;

void UIGenericPopUp::Bind(Fields& f) {
  UIPopupWindow::Bind(f);
  f("m_titleTx", m_titleTx)("m_messageTx", m_messageTx)("m_continueTx", m_continueTx);
}

void UIGenericPopUp::Open(float delay, const PopupArgs& args) {
  UIPopupWindow::Open(delay, args);
  auto* texts = args.As<UIGenericPopUpArg>();
  if (!texts) return;
  m_titleTx->SetTagText(texts->titleTag);
  m_messageTx->SetTagText(texts->messageTag);
  m_continueTx->SetTagText(texts->buttonTag);
}
