// The switch in the settings with which the player changes the answer about the sale of personal data.
#pragma once

#include "engine/Component.h"
#include "shell/CCPAManager.h"

class CCPASlider final : public Component {
 public:
  void Show();  // the stored answer
  void ToggleCCPA();
  void Bind(Fields& f) override;

 private:
  Ref<SceneObject> _toggleOnImage, _toggleOffImage;
  CCPAManager _ccpaManager;
};
