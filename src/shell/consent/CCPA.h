// The question about the sale of personal data: once as a popup on the way to the title, later as a switch in the settings.
#pragma once

#include "engine/Widgets.h"
#include "shell/UIPopupWindow.h"
#include "shell/consent/CCPAManager.h"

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

class CCPASlider final : public Component {
 public:
  void Show();  // the stored answer
  void ToggleCCPA();
  void Bind(Fields& f) override;

 private:
  Ref<SceneObject> _toggleOnImage, _toggleOffImage;
  CCPAManager _ccpaManager;
};
