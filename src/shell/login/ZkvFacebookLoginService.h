// Keeps the backend's account in step with Facebook: a login there is followed by one with its token, a
// logout by one as the device's user. A player who is logged in there while the backend doesn't know is
// linked unasked.
#pragma once

#include "framework/Promise.h"

class IFacebookService;
class LoginService;

class ZkvFacebookLoginService final : public Tracked {
 public:
  static constexpr const char* MigrationKey = "ZkvFacebookLoginService_migration";

  ZkvFacebookLoginService(std::shared_ptr<IFacebookService> facebook, std::shared_ptr<LoginService> login);
  void Listen();  // a second call adds nothing

  // False: a Facebook login is under way, and will tell the game by itself.
  bool ConnectFacebookIfNecessary();
  IPromise<> HandleFacebookLogin();
  IPromise<> HandleFacebookLogout();

 private:
  void OnFacebookStarted();
  static bool Migrated();

  std::shared_ptr<IFacebookService> _facebook;
  std::shared_ptr<LoginService> _login;
  int linking = 0;
};
