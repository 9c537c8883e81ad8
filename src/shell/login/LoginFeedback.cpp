#include "shell/login/LoginFeedback.h"

#include "shell/login/BackendServiceProvider.h"

void LoginFeedback::AddLoginDependencies(ILoginService& loginService, BackendServiceProvider& provider) {
  _loginService = loginService;
  _provider = provider;
  loginService.UpdateLoginProcess.Add(*this, &LoginFeedback::UpdateLoginStatus);
}

void LoginFeedback::UpdateLoginStatus(::LoginProcessFeedback value) {
  last = value;
  isLoginIn = value == ::LoginProcessFeedback::LoggingIn;
  UpdateFeedbackAction(value);
}

// The login begins a frame later, when the screen has answered the tap.
void LoginFeedback::LoginPlayer() {
  if (isLoginIn) return;
  UpdateLoginStatus(::LoginProcessFeedback::LoggingIn);
  ServiceLocator::Resolve<ICoroutineExecutor>()->Invoke(*this, &LoginFeedback::Login);
}

void LoginFeedback::Login() {
  _loginService->AutomaticLogin = false;
  _provider->ManualLogin = true;
  _provider->Init();
}
