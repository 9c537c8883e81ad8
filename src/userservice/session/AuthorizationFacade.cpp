#include "userservice/AuthorizationFacade.h"

std::string AuthorizationFacade::HeldToken() {
  if (!_contexts->IsLoggedIn(false)) throw InvalidOperationException("Authentication is required.");
  return _contexts->Context().SessionToken->Value;
}

IPromise<std::string> AuthorizationFacade::GetSessionTokenAsync(CancellationToken token) {
  if (_refresh->InFlight() || !_contexts->IsLoggedIn(true)) return RefreshSessionTokenAsync(std::move(token));
  return Promise<std::string>::Resolved(HeldToken());
}

IPromise<std::string> AuthorizationFacade::RefreshSessionTokenAsync(CancellationToken token) {
  HeldToken();  // there must be one to renew
  return RefreshTokenInternalAsync(std::move(token));
}

IPromise<std::string> AuthorizationFacade::RefreshTokenInternalAsync(CancellationToken token) {
  try {
    co_await _refresh->RefreshAsync(token);
  } catch (const UserService::LoginFailedException&) {
    throw UnauthorizedException("Refresh session token is unavailable. Please authenticate again.");
  }
  co_return HeldToken();
}
