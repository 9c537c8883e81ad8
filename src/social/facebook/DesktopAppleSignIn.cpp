#include "social/facebook/DesktopAppleSignIn.h"

void DesktopAppleSignIn::Login() {
  if (std::exchange(state, ::LoginState::LoggingIn) == ::LoginState::LoggingIn) return;
  kit.LogOut();
  kit.LogInWithReadPermissions({}, {*this, &DesktopAppleSignIn::OnAnswer});
}

void DesktopAppleSignIn::OnAnswer() {
  state = kit.IsLoggedIn() ? ::LoginState::LoggedIn : ::LoginState::LoggedOut;
  if (kit.IsLoggedIn()) OnLogin.Dispatch();
}
