// Hands out the session token, and renews it when it has expired or was refused. All who ask meanwhile wait
// for the same renewal. Main thread.
#pragma once

#include "userservice/session/RefreshLastSessionStrategy.h"

class AuthorizationFacade final : public Tracked {
 public:
  AuthorizationFacade(std::shared_ptr<AuthorizationContextProvider> contexts,
                      std::shared_ptr<RefreshLastSessionStrategy> refresh)
      : _contexts(std::move(contexts)), _refresh(std::move(refresh)) {}

  // Both throw at once when nobody is logged in, and fail with UnauthorizedException when the session has
  // ended.
  IPromise<std::string> GetSessionTokenAsync(CancellationToken token = {});
  IPromise<std::string> RefreshSessionTokenAsync(CancellationToken token = {});

  int LoginNumber() const { return _contexts->LoginNumber(); }

 private:
  std::string HeldToken();
  IPromise<std::string> RefreshTokenInternalAsync(CancellationToken token);

  std::shared_ptr<AuthorizationContextProvider> _contexts;
  std::shared_ptr<RefreshLastSessionStrategy> _refresh;
};
