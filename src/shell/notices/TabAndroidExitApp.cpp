#include "shell/TabAndroidExitApp.h"

#include "engine/Device.h"

static const Register<TabAndroidExitApp> type;

void TabAndroidExitApp::Bind(Fields& f) {
  StackableWindow::Bind(f);
  f("ExitApp", &TabAndroidExitApp::ExitApp);
}

void TabAndroidExitApp::ExitApp() { Device::Quit(); }
