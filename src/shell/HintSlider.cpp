#include "shell/HintSlider.h"

#include "data/PlayerPrefsManager.h"
#include "shell/StackableWindow.h"

static const Register<HintSlider> type;

void HintSlider::Bind(Fields& f) {
  f("_toggleOnImage", _toggleOnImage)("_toggleOffImage", _toggleOffImage);
  f("Show", &HintSlider::Show)("ToggleHints", &HintSlider::ToggleHints);
}

void HintSlider::Show() {
  bool on = PlayerPrefsManager::state.settingsPlokieMatchHelp;
  _toggleOnImage->SetActive(on);
  _toggleOffImage->SetActive(!on);
}

void HintSlider::ToggleHints() {
  PlayerPrefsManager::ToggleHints();
  StackableWindow::ClickSound();
  Show();
}
