// The two sliding switches of the settings window. Each shows a stored setting, and a tap turns that over.
#pragma once

#include "engine/Component.h"
#include "shell/CCPAManager.h"

class SettingsSlider : public Component {
 public:
  void Show();  // the stored setting
  void Bind(Fields& f) override;

 protected:
  virtual bool IsOn() const = 0;
  void Toggled();

 private:
  Ref<SceneObject> _toggleOnImage, _toggleOffImage;
};

// Whether the mascot points at matches.
class HintSlider final : public SettingsSlider {
 public:
  void ToggleHints();
  void Bind(Fields& f) override;

 private:
  bool IsOn() const override;
};

// The player's answer about the sale of personal data.
class CCPASlider final : public SettingsSlider {
 public:
  void ToggleCCPA();
  void Bind(Fields& f) override;

 private:
  bool IsOn() const override;

  CCPAManager _ccpaManager;
};
