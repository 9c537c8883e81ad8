#include "shell/TabAndroidExitApp.h"

#include "engine/Device.h"
#include "fx/FxFade.h"
#include "fx/Sounds.h"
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
  if (Sounds::Instance) Sounds::Instance->Play_Click_Close();
  Close();
}

void TabAndroidExitApp::ExitApp() { Device::Quit(); }
