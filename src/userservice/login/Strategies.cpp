#include "userservice/login/Strategies.h"

#include "backend/Retrier.h"

namespace {

using enum Authenticator::Kind;

struct TokenCalls {
  Authenticator::Kind kind;
  const Endpoint *registration, *connect, *evaluation;
  int repeats = 0;  // of a registration that fails for Facebook's own reasons
};

// An external id is connected by the facade itself: no login follows it.
// clang-format off
constexpr TokenCalls TokenKinds[] = {
    {FacebookAccessToken, &FacebookApi::RegisterWithAccessToken,
        &FacebookApi::ConnectWithAccessToken, &FacebookApi::EvaluateConnectWithAccessToken, 1},
    {FacebookSignedRequest, &FacebookApi::RegisterWithSignedRequest,
        &FacebookApi::ConnectWithSignedRequest, &FacebookApi::EvaluateConnectWithSignedRequest},
    {FacebookLimitedLoginToken, &FacebookApi::RegisterWithLimitedLoginToken,
        &FacebookApi::ConnectWithLimitedLoginToken, &FacebookApi::EvaluateConnectWithLimitedLoginToken},
    {AppleIdToken, &AppleApi::RegisterWithIdToken,
        &AppleApi::ConnectWithIdToken, &AppleApi::EvaluateConnectWithIdToken},
    {GoogleIdToken, &GoogleApi::RegisterWithIdToken, &GoogleApi::ConnectWithIdToken, nullptr},
    {QyxConnectAccessToken, &QyxApi::Register, &QyxApi::Connect, &QyxApi::EvaluateConnect},
    {ExternalToken, &ExternalApi::RegisterWithExternalToken, nullptr, nullptr}};
// clang-format on

bool IsFacebooksHiccup(const ExceptionPtr& error) {
  const auto* refusal = error.As<UserServiceApiException>();
  return refusal && (refusal->Type == UserServiceError::FacebookApiErrorException ||
                     refusal->Type == UserServiceError::RetryableFacebookErrorException);
}

}  // namespace

void Strategies::PlugIn(const LoginKind& login, RegistrationFacade& facade) {
  const auto self = shared_from_this();
  const TokenCalls* calls = std::ranges::find(TokenKinds, login.kind, &TokenCalls::kind);
  if (calls == std::end(TokenKinds)) {
    if (login.kind != InstallationToken && !_device->Calls().registration)
      throw NotSupportedException("this platform has no device to register");
    facade.SetRegistrationStrategy(login.kind, std::bind_front(&Strategies::RegisterDevice, self));
    if (login.kind == StandaloneUserAuthenticator)
      facade.SetDeleteAccountStrategy(login.kind, std::bind_front(&Strategies::DeleteDevice, self));
    return;
  }

  const std::string& application = login.applicationName;
  facade.SetRegistrationStrategy(login.kind, [=](const Authenticator& who, const CancellationToken& token) {
    const ApiCall call = ApiCall::With(*calls->registration, who.Token, application);
    return Retrier({calls->repeats, 0}, IsFacebooksHiccup)
        .ExecuteAsync<RegistrationResult>(
            [=] { return self->Register(call, calls->kind == ExternalToken, token); }, token);
  });
  if (!calls->connect) return;
  const auto connect = [=](const Authenticator& who, const CancellationToken& token) {
    return self->Connect(ApiCall::With(*calls->connect, who.Token, application), token);
  };
  const auto evaluate = [=](const Authenticator& who, const CancellationToken& token) {
    if (!calls->evaluation)
      throw NotSupportedException("Evaluate Connect for Google sign-in is not supported.");
    return self->Evaluate(ApiCall::With(*calls->evaluation, who.Token, application), token);
  };
  facade.SetConnectStrategy(login.kind, {connect, evaluate});
}

IPromise<RegistrationResult> Strategies::RegisterDevice(Authenticator authenticator,
                                                        CancellationToken token) {
  ApiCall call{&InstallationTokenApi::Register};
  if (authenticator.kind != InstallationToken) {
    call.endpoint = _device->Calls().registration;
    call.values = co_await UnlessCanceled(_device->GetAuthenticationContextAsync(), token);
    call.values.Set("clientTypeName", TextOrNull(authenticator.ClientType));
  }
  const auto installationToken = _installationTokens->GetInstallationToken();
  call.values.Set("installationToken", TextOrNull(installationToken));
  if (installationToken && authenticator.kind != StandaloneUserAuthenticator)
    call.endpoint = &InstallationTokenApi::RefreshInstallationToken;
  co_return co_await Register(std::move(call), true, token);
}

IPromise<> Strategies::DeleteDevice(Authenticator authenticator, CancellationToken token) {
  ApiCall call{_device->Calls().deletion};
  call.values = co_await UnlessCanceled(_device->GetAuthenticationContextAsync(), token);
  call.values.Set("clientTypeName", TextOrNull(authenticator.ClientType));
  _installationTokens->RemoveInstallationToken();
  co_await _api->Send(std::move(call), token);
}

IPromise<RegistrationResult> Strategies::Register(ApiCall call, bool keepsInstallationToken,
                                                  CancellationToken token) {
  const auto response = co_await _api->Ask<RegistrationResponse>(call, token);
  if (keepsInstallationToken) _installationTokens->StoreInstallationToken(response.installationToken);
  // Who has an external id was the game's user before.
  const bool external = call.endpoint == &ExternalApi::RegisterWithExternalToken;
  co_return RegistrationResult{response.loginToken, response.firstRegistration && !external};
}

IPromise<> Strategies::Connect(ApiCall call, CancellationToken token) {
  co_await _api->Send(std::move(call), token);
}

IPromise<ConnectEvaluationResult> Strategies::Evaluate(ApiCall call, CancellationToken token) {
  const auto response = co_await _api->Ask<ConnectEvaluationResponse>(std::move(call), token);
  co_return ConnectEvaluationResult{response.connectAvailable, response.connectType};
}
