#include "social/device/SignInButtons.h"

#include "engine/Widgets.h"
#include "fx/FxLanguage.h"
#include "shell/StackableWindow.h"
#include "social/device/GoogleGamesServices.h"

static const Register<GPGSHomeButton> homeType;
static const Register<GPGSSettingsButton> settingsType;
static const Register<GPGSSettingsButtonController> controllerType;
static const Register<GPGSAchievementsButton> achievementsType;
static const Register<SignInWithAppleButton> appleType;

namespace {

// Who is not signed in is signed in by any of the buttons.
void Press(void (GoogleGamesServices::*whenSignedIn)()) {
  auto& services = GoogleGamesServices::Instance;
  if (!services) return;
  StackableWindow::ClickSound();
  if (!services->IsSignedIn()) return services->SignIn();
  ((*services).*whenSignedIn)();
}

}  // namespace

void SignInView::OnStart() {
  auto& services = GoogleGamesServices::Instance;
  Show(services && services->IsSignedIn());
  if (services) services->onSigned.Add(*this, &SignInView::Show);
}

void GPGSHomeButton::Bind(Fields& f) {
  f("notSignedIn", notSignedIn)("signedIn", signedIn)("im", im)("OnClick", &GPGSHomeButton::OnClick);
}
void GPGSHomeButton::Show(bool isSignedIn) { im->sprite = isSignedIn ? signedIn : notSignedIn; }
void GPGSHomeButton::OnClick() { Press(&GoogleGamesServices::ShowAchievements); }

void GPGSSettingsButton::Bind(Fields& f) { f("buttonTx", buttonTx)("OnClick", &GPGSSettingsButton::OnClick); }
void GPGSSettingsButton::Show(bool isSignedIn) {
  buttonTx->SetTagText(isSignedIn ? "FB_DISCONNECT" : "FB_CONNECT");
}
void GPGSSettingsButton::OnClick() { Press(&GoogleGamesServices::SignOut); }

void GPGSSettingsButtonController::Bind(Fields& f) {
  f("LongButton", LongButton)("ShortButton", ShortButton)("AchievementButton", AchievementButton);
}
void GPGSSettingsButtonController::Show(bool isSignedIn) {
  LongButton->SetActive(!isSignedIn);
  ShortButton->SetActive(isSignedIn);
  AchievementButton->SetActive(isSignedIn);
}

void GPGSAchievementsButton::Bind(Fields& f) { f("OnClick", &GPGSAchievementsButton::OnClick); }
void GPGSAchievementsButton::OnClick() {
  StackableWindow::ClickSound();
  if (GoogleGamesServices::Instance) GoogleGamesServices::Instance->ShowAchievements();
}

void SignInWithAppleButton::Bind(Fields& f) {
  f("AppleIcon", AppleIcon)("Text", label)("DisabledAlpha", DisabledAlpha);
}
void SignInWithAppleButton::SetButtonState(bool isActive) {
  Get<Button>()->interactable = isActive;
  const float alpha = isActive ? 1 : DisabledAlpha;
  if (AppleIcon) AppleIcon->color.a = alpha;
  if (label) label->color.a = alpha;
}
