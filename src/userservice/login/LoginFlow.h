// How a credential becomes a session: the one that is held while it is good, else the stored one refreshed,
// else a registration and a login with its token. A failure leaves the former session as it was, unless the
// backend has refused that one. Main thread.
#pragma once

#include "userservice/login/LoginTracking.h"
#include "userservice/login/RegistrationFacade.h"
#include "userservice/session/RefreshLastSessionStrategy.h"

class LoginFlow final : public Tracked {
 public:
  LoginFlow(std::shared_ptr<RefreshLastSessionStrategy> refresh,
            std::shared_ptr<RegistrationFacade> registration, std::shared_ptr<LoginServiceApi> api,
            std::shared_ptr<LoginTracking> tracking, std::shared_ptr<AuthorizationContextProvider> contexts,
            std::shared_ptr<ILogger> logger);

  // True: the account is new.
  IPromise<bool> LoginAsync(Authenticator authenticator, CancellationToken token);
  IPromise<> ReloginAsync(CancellationToken token);  // whoever was logged in last

 private:
  IPromise<bool> TryRefresh(Authenticator authenticator, CancellationToken token);
  IPromise<bool> LoginOverRegistration(Authenticator authenticator, CancellationToken token);

  std::shared_ptr<RefreshLastSessionStrategy> _refresh;
  std::shared_ptr<RegistrationFacade> _registration;
  std::shared_ptr<LoginServiceApi> _api;
  std::shared_ptr<LoginTracking> _tracking;
  std::shared_ptr<AuthorizationContextProvider> _contexts;
  std::shared_ptr<ILogger> _logger;
};
