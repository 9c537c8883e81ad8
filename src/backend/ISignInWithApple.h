// The platform's "Sign in with Apple". The backend's login listens to it. Main thread.
#pragma once

#include <string>

#include "framework/EventTrigger.h"
#include "framework/LoginState.h"

class ISignInWithApple {
 public:
  virtual ~ISignInWithApple() = default;
  virtual void Login() = 0;
  virtual ::LoginState LoginState() const = 0;
  virtual std::string UserTokenString() const = 0;  // the identity token

  EventTrigger<> OnLogin;
};
