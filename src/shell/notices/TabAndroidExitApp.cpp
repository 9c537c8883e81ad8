#include "shell/TabAndroidExitApp.h"

#include "engine/Device.h"
#include "fx/FxFade.h"

static const Register<TabAndroidExitApp> type;

void TabAndroidExitApp::Bind(Fields& f) {
  StackableWindow::Bind(f);
  f("ExitApp", &TabAndroidExitApp::ExitApp);
}

// It is dark at once, and the panel follows.
void TabAndroidExitApp::Open() {
  Enter(0.25f);
  dimmer->FadeIn();
}

void TabAndroidExitApp::ExitApp() { Device::Quit(); }
