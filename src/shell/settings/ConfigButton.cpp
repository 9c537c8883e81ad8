#include "shell/settings/ConfigButton.h"

#include "fx/WindowFx.h"
#include "shell/TabConfig.h"

static const Register<ConfigButton> type;

void ConfigButton::Bind(Fields& f) { f("popInOut", popInOut)("Open", &ConfigButton::Open); }

void ConfigButton::Open() {
  if (TabConfig::Instance) TabConfig::Instance->Open();
}
void ConfigButton::PopIn(float delay) { popInOut->Open(delay); }
void ConfigButton::PopOut(float delay) { popInOut->Close(delay); }
