// Stands in for the backend where there is none: nobody is logged in, no request gets through, and the game
// starts offline with what the device has.
#pragma once

#include "backend/ILoginService.h"

class ContainerBuilder;

void RegisterOfflineBackend(ContainerBuilder& builder);

// Every call fails. A test's twin derives from it and changes what it needs.
class OfflineLoginService : public ILoginService {
 public:
  bool IsAuthenticated() const override { return false; }
  std::string UserId() const override { return {}; }
  bool IsAuthenticating() const override { return false; }
  LoginState State() const override { return IsAuthenticated() ? LoginState::LoggedIn : LoginState::None; }
  IPromise<std::string> SessionToken() override { return Refused<std::string>(); }

  IPromise<> Authenticate() override;
  void ProcessLoginEventsIfRelevant() override {}
  IPromise<> LoginFacebook(std::string) override { return Refused<void>(); }
  IPromise<> LoginApple(std::string) override { return Refused<void>(); }
  IPromise<> LogoutFacebook() override { return Refused<void>(); }
  IPromise<> ConnectExternalUserId(std::string) override { return Refused<void>(); }
  IPromise<std::string> GetUserName() override { return Refused<std::string>(); }
  IPromise<> UpdateUserName(std::string) override { return Refused<void>(); }

 private:
  template <class T>
  static IPromise<T> Refused() {
    return Promise<T>::Failed(InvalidOperationException("there is no backend to log in to"));
  }
};
