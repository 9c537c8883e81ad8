// Follows a sign-in with Apple by a login at the backend with its identity token.
#pragma once

#include "backend/ILoginService.h"
#include "backend/ISignInWithApple.h"

class ZkvAppleLoginService final : public Tracked {
 public:
  ZkvAppleLoginService(std::shared_ptr<ISignInWithApple> apple, std::shared_ptr<ILoginService> login);
  void Listen();  // a second call adds nothing
  IPromise<> HandleAppleLogin();

 private:
  std::shared_ptr<ISignInWithApple> _apple;
  std::shared_ptr<ILoginService> _login;
};
