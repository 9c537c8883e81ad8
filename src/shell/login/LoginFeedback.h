// Keeps the last report on how the connection fares, passes each on to the screens that show it, and logs in
// again when the player asks. There is none in a game without a backend.
#pragma once

#include "backend/ILoginService.h"

class BackendServiceProvider;

class LoginFeedback final : public ILoginFeedback, public Tracked {
 public:
  void AddLoginDependencies(ILoginService& loginService, BackendServiceProvider& provider);
  ::LoginProcessFeedback LoginProcessFeedback() const override { return last; }
  bool IsLoginIn() const override { return isLoginIn; }
  void LoginPlayer() override;

  Event<::LoginProcessFeedback> UpdateFeedbackAction;

 private:
  void UpdateLoginStatus(::LoginProcessFeedback value);
  void Login();

  Ref<ILoginService> _loginService;
  Ref<BackendServiceProvider> _provider;
  ::LoginProcessFeedback last = ::LoginProcessFeedback::OnlineMode;
  bool isLoginIn = false;
};
