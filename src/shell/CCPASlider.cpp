#include "shell/CCPASlider.h"

#include "data/PlayerPrefsManager.h"
#include "shell/StackableWindow.h"

static const Register<CCPASlider> type;

void CCPASlider::Bind(Fields& f) {
  f("_toggleOnImage", _toggleOnImage)("_toggleOffImage", _toggleOffImage)("ToggleCCPA", &CCPASlider::ToggleCCPA);
}

void CCPASlider::Show() {
  const bool accepted = PlayerPrefsManager::state.CCPAaccepted;
  if (_toggleOnImage) _toggleOnImage->SetActive(accepted);
  if (_toggleOffImage) _toggleOffImage->SetActive(!accepted);
}

void CCPASlider::ToggleCCPA() {
  _ccpaManager.ToggleCCPA();
  StackableWindow::ClickSound();
  Show();
}
