// "Sign in with Apple" on a desktop: the same choice among the people of the server's social network, whose
// tokens the backend also takes as identity tokens. Nothing is kept: the backend's own session outlasts a
// restart.
#pragma once

#include "backend/ISignInWithApple.h"
#include "social/facebook/HttpSocialKit.h"

class DesktopAppleSignIn final : public ISignInWithApple, public Tracked {
 public:
  DesktopAppleSignIn() { kit.storesToken = false; }

  void Login() override;
  ::LoginState LoginState() const override { return state; }
  std::string UserTokenString() const override {
    return kit.CurrentToken().value_or(AccessToken()).TokenString;
  }

 private:
  void OnAnswer();

  HttpSocialKit kit;  // its own: this sign-in brings no friends
  ::LoginState state = ::LoginState::None;
};
