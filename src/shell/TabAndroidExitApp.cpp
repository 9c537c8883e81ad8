#include "shell/TabAndroidExitApp.h"

#include "engine/Device.h"
#include "fx/FxFade.h"
#include "fx/WindowFx.h"

static const Register<TabAndroidExitApp> type;

void TabAndroidExitApp::Bind(Fields& f) {
  f("fxFadeToBlack", fxFadeToBlack)("fxMoveInOut", fxMoveInOut);
  f("CloseX", &TabAndroidExitApp::CloseX)("ExitApp", &TabAndroidExitApp::ExitApp);
}

void TabAndroidExitApp::Open() {
  StackWindow();
  fxFadeToBlack->FadeIn();
  fxMoveInOut->Open(0.25f);
}

void TabAndroidExitApp::Close() {
  fxFadeToBlack->FadeOut();
  fxMoveInOut->Close();
  UnstackWindow();
}

void TabAndroidExitApp::CloseX() {
  ClickCloseSound();
  Close();
}

void TabAndroidExitApp::ExitApp() { Device::Quit(); }
