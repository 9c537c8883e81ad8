// The plainest popup: a title, a message and a button, each by its text key.
#pragma once

#include "shell/UIPopupWindow.h"

class FxLanguage;

struct UIGenericPopUpArg {
  std::string titleTag, messageTag, buttonTag;
};

class UIGenericPopUp final : public UIPopupWindow {
 public:
  void Open(float delay, const PopupArgs& args) override;  // with a UIGenericPopUpArg
  void OnCreate() override { Open(0, {}); }
  void Bind(Fields& f) override;

 private:
  Ref<FxLanguage> m_titleTx, m_messageTx, m_continueTx;
};
