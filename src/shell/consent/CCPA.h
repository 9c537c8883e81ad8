// The question about the sale of personal data, asked once on the way to the title.
#pragma once

#include "engine/Widgets.h"
#include "shell/CCPAManager.h"
#include "shell/UIPopupWindow.h"

class Text;

class CCPA final : public UIPopupWindow, public PointerHandler {
 public:
  void OnCreate() override;
  void Accept();
  void Decline();
  void Close() override;
  void OnClick(const Touch& touch) override;  // the link in the text
  void Bind(Fields& f) override;

 private:
  void OnMoveOut();

  Ref<Text> _text;
  CCPAManager _ccpaManager;
};
