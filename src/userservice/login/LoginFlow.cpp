#include "userservice/login/LoginFlow.h"

LoginFlow::LoginFlow(std::shared_ptr<RefreshLastSessionStrategy> refresh,
                     std::shared_ptr<RegistrationFacade> registration, std::shared_ptr<LoginServiceApi> api,
                     std::shared_ptr<LoginTracking> tracking,
                     std::shared_ptr<AuthorizationContextProvider> contexts, std::shared_ptr<ILogger> logger)
    : _refresh(std::move(refresh)),
      _registration(std::move(registration)),
      _api(std::move(api)),
      _tracking(std::move(tracking)),
      _contexts(std::move(contexts)),
      _logger(std::move(logger)) {}

IPromise<bool> LoginFlow::LoginAsync(Authenticator authenticator, CancellationToken token) {
  if (_contexts->IsLoggedIn(authenticator, true)) co_return false;
  bool firstRegistration = false;
  if (!co_await TryRefresh(authenticator, token))
    firstRegistration = co_await LoginOverRegistration(authenticator, token);
  _tracking->TrackLogin(_contexts->Context().ClientType);
  co_return firstRegistration;
}

IPromise<> LoginFlow::ReloginAsync(CancellationToken token) {
  if (_contexts->IsLoggedIn(true)) co_return;
  co_await _refresh->RefreshAsync(token);
  _tracking->TrackLogin(_contexts->Context().ClientType);
}

// False: a registration may help. It won't for a network that fails, or a player who is banned.
IPromise<bool> LoginFlow::TryRefresh(Authenticator authenticator, CancellationToken token) {
  try {
    if (_contexts->Context().AuthenticatorHash != authenticator.GetPersistentHash())
      throw UserService::LoginFailedException("Refresh_token corresponds to another user authenticator");
    co_await _refresh->RefreshAsync(token);
    co_return true;
  } catch (const UserService::LoginFailedException& e) {
    _logger->Log(LogLevel::Info, "Login: failed to refresh session via refreshToken: " + e.Message() +
                                     ". Trying full registration flow.");
    co_return false;
  }
}

// A registration's token is good for one login. When the answer to that got lost, its repetition may be refused:
// then another token is due.
IPromise<bool> LoginFlow::LoginOverRegistration(Authenticator authenticator, CancellationToken token) {
  bool isFirst = false;
  for (bool again = false;; again = true) {
    const RegistrationResult registered = co_await _registration->RegisterAsync(authenticator, token);
    isFirst |= registered.IsFirstRegistration;
    try {
      const LoginResponse session =
          co_await _api->LoginAsync(registered.LoginToken, authenticator.ClientType.value_or(""), token);
      _contexts->CreateContext({authenticator.GetPersistentHash(), authenticator.ClientType,
                                session.SessionToken, session.RefreshToken});
      co_return isFirst;
    } catch (const TokenException& e) {
      if (again || !e.Response.Repeated) throw;
    }
  }
}
