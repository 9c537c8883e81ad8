// What goes wrong in the user service. The backend's refusals are one class with a `Type`; which code of
// which service means which type stands in calls/Endpoints.cpp.
#pragma once

#include "backend/ApiServiceBase.h"
#include "userservice/Authenticator.h"

enum class UserServiceError {
  UserServiceApiException,  // a code that the service's table doesn't know
  DataCenterMismatchException,
  InternalErrorException,
  InvalidRequestParametersException,
  LastLoginDataNotFoundException,
  RestrictedLoginException,
  UnhandledException,
  UnknownApplicationException,
  UnknownClientTypeException,
  UnsupportedClientVersionException,
  UserBlockedException,
  UserDoesNotExistException,
  UserIsBannedException,
  UserReachedConnectLimitException,
  // Thrown as TokenException.
  InvalidTokenException,
  TokenDoesNotContainRequiredClaimsException,
  TokenExpiredException,
  TokenUntrustedClientException,
  TokenMalformedException,
  // Apple
  ConnectToItselfException,
  GenericClientBadRequestException,
  LinkingDeletedCredentialException,
  MergeDeletedCredentialException,
  MergeUserIsDisabledException,
  // Facebook
  ConnectedWithDifferentFacebookAccountException,
  CredentialAlreadyLinkedException,
  FacebookApiErrorException,
  FacebookInvalidAuthenticationException,
  FailedToParseTokenException,
  MissingFacebookPermissionException,
  RetryableFacebookErrorException,
  UserDataInconsistencyException,
  // The account across games
  InvalidClientInputException,
  MergeLimitReachedException,
  MultiMergeException,
  // Devices
  CouldNotGenerateDeviceIdException,
  UserCredentialDoesNotExist,
  UserStatusInactiveException
};

struct UserServiceErrorResponse {
  std::optional<std::string> code, message, incidentId;
  void Bind(Fields& f) { f("code", code)("message", message)("incidentId", incidentId); }
};

struct UserServiceApiException : ApiResponseException {
  UserServiceApiException(UserServiceError type, std::string methodName, const UserServiceErrorResponse& body,
                          HttpResponseWithStringContent response);
  std::string TypeName() const override { return std::string(EnumName(Type)); }

  UserServiceError Type;
  std::string MethodName;
  std::optional<std::string> ErrorCode, ErrorDescription, IncidentId;
};

// The token that was sent is of no use any more.
struct TokenException : UserServiceApiException {
  using UserServiceApiException::UserServiceApiException;
  static bool Covers(UserServiceError type) {
    return type >= UserServiceError::InvalidTokenException &&
           type <= UserServiceError::TokenMalformedException;
  }
};

namespace UserService {
// The stored session can't be used: a full login is needed.
struct LoginFailedException : Exception {
  using Exception::Exception;
};
}  // namespace UserService

// The session has ended and can't be renewed.
struct UnauthorizedException : Exception {
  using Exception::Exception;
};

// A call was made for one login, and another has taken its place.
struct LoginChangedException : InvalidOperationException {
  LoginChangedException()
      : InvalidOperationException("The login that this request was made for has ended.") {}
};

struct NotSupportedException : Exception {
  using Exception::Exception;
};

// The backend refused; why, says the inner error.
struct AccountConnectException : Exception {
  AccountConnectException(const std::string& what, Authenticator target, ExceptionPtr inner)
      : Exception(what + " Target user " + Authenticator::FullName(target.kind), std::move(inner)),
        TargetUserAuthenticator(std::move(target)) {}
  Authenticator TargetUserAuthenticator;
};
struct AccountConnectUnavailableException : AccountConnectException {
  using AccountConnectException::AccountConnectException;
};
struct AccountEvaluateConnectFailedException : AccountConnectException {
  using AccountConnectException::AccountConnectException;
};
