// The game's one entry into the user service: log in, ask who that is, join a second credential to the
// account, delete it. All but the two logins fail when nobody has logged in during this run. Main thread.
#pragma once

#include "userservice/login/LoginFlow.h"

class UserServiceFacade final : public Tracked {
 public:
  UserServiceFacade(std::shared_ptr<AuthorizationContextProvider> contexts,
                    std::shared_ptr<UserServiceApi> api, std::shared_ptr<LoginFlow> loginFlow,
                    std::shared_ptr<RegistrationFacade> registration)
      : _contexts(std::move(contexts)),
        _api(std::move(api)),
        _loginFlow(std::move(loginFlow)),
        _registration(std::move(registration)) {}

  // After every login and refresh, for whoever sends the token by himself.
  Event<const std::string&>& SessionTokenUpdated() { return _contexts->SessionTokenUpdated; }

  // True: the account is new.
  IPromise<bool> LoginAsync(Authenticator authenticator, CancellationToken token);
  IPromise<> ReloginAsync(CancellationToken token);
  IPromise<UserInfoResponse> GetUserInfoAsync(CancellationToken token);

  // ---- Of these the game uses ConnectExternalUserAsync only.
  IPromise<ConnectEvaluationResult> EvaluateConnectAsync(Authenticator connecting, CancellationToken token);
  IPromise<> ConnectAsync(Authenticator connecting, CancellationToken token);  // and logs in with it
  IPromise<> ConnectExternalUserAsync(std::string externalId, CancellationToken token);
  IPromise<> DeleteAccountAsync(Authenticator deleting, CancellationToken token);

 private:
  void EnsureUserIsLoggedIn() const;

  std::shared_ptr<AuthorizationContextProvider> _contexts;
  std::shared_ptr<UserServiceApi> _api;
  std::shared_ptr<LoginFlow> _loginFlow;
  std::shared_ptr<RegistrationFacade> _registration;
};
