#include "userservice/UserServiceFacade.h"

void UserServiceFacade::EnsureUserIsLoggedIn() const {
  if (!_contexts->IsLoggedIn(false))
    throw InvalidOperationException("You should be logged in to perform this operation");
}

IPromise<bool> UserServiceFacade::LoginAsync(Authenticator authenticator, CancellationToken token) {
  return _loginFlow->LoginAsync(std::move(authenticator), std::move(token));
}

IPromise<> UserServiceFacade::ReloginAsync(CancellationToken token) {
  return _loginFlow->ReloginAsync(std::move(token));
}

IPromise<UserInfoResponse> UserServiceFacade::GetUserInfoAsync(CancellationToken token) {
  EnsureUserIsLoggedIn();
  co_return co_await _api->Ask<UserInfoResponse>({&LoginApi::GetUserInfo}, token);
}

IPromise<ConnectEvaluationResult> UserServiceFacade::EvaluateConnectAsync(Authenticator connecting,
                                                                          CancellationToken token) {
  EnsureUserIsLoggedIn();
  try {
    co_return co_await _registration->EvaluateConnectAsync(connecting, token);
  } catch (const NotSupportedException& e) {
    throw InvalidOperationException(
        "Evaluate connect is not available for authenticator " + Authenticator::FullName(connecting.kind), e);
  } catch (const UserServiceApiException& e) {
    throw AccountEvaluateConnectFailedException("Failed to evaluate connect.", connecting, e);
  }
}

IPromise<> UserServiceFacade::ConnectAsync(Authenticator connecting, CancellationToken token) {
  EnsureUserIsLoggedIn();
  try {
    co_await _registration->ConnectAsync(connecting, token);
  } catch (const NotSupportedException& e) {
    throw InvalidOperationException(
        "Connect is not available for authenticator " + Authenticator::FullName(connecting.kind), e);
  } catch (const UserServiceApiException& e) {
    throw AccountConnectUnavailableException("Connect unavailable for specified accounts pair.", connecting,
                                             e);
  }
  _contexts->RemoveContext();  // the two may have become another user
  co_await _loginFlow->LoginAsync(connecting, token);
}

IPromise<> UserServiceFacade::ConnectExternalUserAsync(std::string externalId, CancellationToken token) {
  EnsureUserIsLoggedIn();
  co_await _api->Send(ApiCall::With(ExternalApi::Connect, externalId), token);
}

IPromise<> UserServiceFacade::DeleteAccountAsync(Authenticator deleting, CancellationToken token) {
  EnsureUserIsLoggedIn();
  co_await _registration->DeleteAccountAsync(deleting, token);
  if (_contexts->IsLoggedIn(deleting, false)) _contexts->RemoveContext();
}
