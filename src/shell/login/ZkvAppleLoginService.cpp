#include "shell/login/ZkvAppleLoginService.h"

#include "framework/Async.h"
#include "framework/HybridDebug.h"

ZkvAppleLoginService::ZkvAppleLoginService(std::shared_ptr<ISignInWithApple> apple,
                                           std::shared_ptr<ILoginService> login)
    : _apple(std::move(apple)), _login(std::move(login)) {}

void ZkvAppleLoginService::Listen() {
  _apple->OnLogin.OnEvent.Add(*this, &ZkvAppleLoginService::HandleAppleLogin);
}

IPromise<> ZkvAppleLoginService::HandleAppleLogin() {
  if (_apple->LoginState() != LoginState::LoggedIn) co_return;
  try {
    co_await _login->LoginApple(_apple->UserTokenString());
    HybridDebug::AddHistory("Apple ZKV login done");
    _login->ProcessLoginEventsIfRelevant();
  } catch (const std::exception& e) {
    HybridDebug::LogError("Apple Sign in ZKV registration failed", e);
  }
}
