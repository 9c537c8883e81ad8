// The settings' switch of the match help.
#pragma once

#include "engine/Component.h"

class HintSlider final : public Component {
 public:
  void Show();  // the settings open
  void ToggleHints();
  void Bind(Fields& f) override;

 private:
  Ref<SceneObject> _toggleOnImage, _toggleOffImage;
};
