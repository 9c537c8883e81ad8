// Every call of the user service: a row says where it goes, what it carries, and what its error codes mean.
// UserServiceApi reads the rows. They stand by service, under the names of their operations.
#pragma once

#include <span>
#include <string_view>

#include "userservice/Errors.h"

struct ErrorCode {
  std::string_view code;
  UserServiceError type;
};

// What the calls of one service share.
struct ApiClient {
  std::string_view root;
  bool wrapsNoResponse = false;  // no answer is NoApiResponseException, not the transport's own error
  std::span<const ErrorCode> errors = {};
};

struct Endpoint {
  enum Access { PLAIN, SESSION };

  const ApiClient& client;
  std::string_view methodName;  // for error messages
  HttpMethod method;
  std::string_view path;  // "{}" stands for the application's name
  Access access;
  std::string keys = {};  // in their order, parted by spaces: of the body of a POST, else of the query
};

// clang-format off
namespace LoginApi { extern const Endpoint Login, Refresh, GetUserInfo; }
namespace InstallationTokenApi { extern const Endpoint Register, RefreshInstallationToken; }
namespace GoogleApi { extern const Endpoint RegisterWithIdToken, ConnectWithIdToken; }
namespace QyxApi { extern const Endpoint Register, Connect, EvaluateConnect; }
namespace ExternalApi { extern const Endpoint RegisterWithExternalToken, Connect; }
// clang-format on

namespace TrackingApi {
extern const Endpoint TrackIosLogin, TrackAndroidLogin, TrackWindowsLogin, TrackWebLogin;
}
namespace AppleApi {
extern const Endpoint RegisterWithIdToken, ConnectWithIdToken, EvaluateConnectWithIdToken;
}
namespace DeviceApi {
extern const Endpoint RegistrationApple, RegistrationAndroid, RegistrationWindows;
extern const Endpoint DeleteAppleCredential, DeleteAndroidCredential, DeleteWindowsCredential;
}  // namespace DeviceApi

namespace FacebookApi {
extern const Endpoint RegisterWithAccessToken, RegisterWithSignedRequest, RegisterWithLimitedLoginToken;
extern const Endpoint ConnectWithAccessToken, ConnectWithSignedRequest, ConnectWithLimitedLoginToken;
extern const Endpoint EvaluateConnectWithAccessToken, EvaluateConnectWithSignedRequest,
    EvaluateConnectWithLimitedLoginToken;
}  // namespace FacebookApi
