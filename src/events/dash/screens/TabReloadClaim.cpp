#include "events/dash/screens/TabReloadClaim.h"

#include "engine/Device.h"

static const Register<TabReloadClaim> type;

void TabReloadClaim::Bind(Fields& f) {
  StackableWindow::Bind(f);
  f("ExitApp", &TabReloadClaim::ExitApp);
}

void TabReloadClaim::ExitApp() { Device::Quit(); }
