// How each kind of credential registers, connects and deletes its account. Those that carry somebody's token
// differ only in their calls, which stand in a table; those of the device also keep the installation token.
#pragma once

#include "userservice/InstallationTokenProvider.h"
#include "userservice/device/AuthenticationContextProvider.h"
#include "userservice/login/RegistrationFacade.h"

// A kind of credential that the game allows.
struct LoginKind {
  Authenticator::Kind kind;
  std::string applicationName = {};  // the game's name at that service, where its paths hold one
};

class Strategies final : public Tracked, public std::enable_shared_from_this<Strategies> {
 public:
  Strategies(std::shared_ptr<UserServiceApi> api, std::shared_ptr<AuthenticationContextProvider> device,
             std::shared_ptr<InstallationTokenProvider> installationTokens)
      : _api(std::move(api)),
        _device(std::move(device)),
        _installationTokens(std::move(installationTokens)) {}

  void PlugIn(const LoginKind& login, RegistrationFacade& facade);

 private:
  IPromise<RegistrationResult> RegisterDevice(Authenticator authenticator, CancellationToken token);
  IPromise<> DeleteDevice(Authenticator authenticator, CancellationToken token);
  IPromise<RegistrationResult> Register(ApiCall call, bool keepsInstallationToken, CancellationToken token);
  IPromise<> Connect(ApiCall call, CancellationToken token);
  IPromise<ConnectEvaluationResult> Evaluate(ApiCall call, CancellationToken token);

  std::shared_ptr<UserServiceApi> _api;
  std::shared_ptr<AuthenticationContextProvider> _device;
  std::shared_ptr<InstallationTokenProvider> _installationTokens;
};
