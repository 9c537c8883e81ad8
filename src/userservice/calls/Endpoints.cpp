/*
 * Holds the service's REST calls as data, so that a call can be added or moved by changing a row.
 * Each row refers to the ApiClient of its service, which gives the first part of the URL, the
 * handling of a missing answer and the error table. UserServiceApi builds the request from the
 * row's method, path and keys, picks the HTTP service by its access, and looks up a failed
 * answer's code in the client's table. The keys are strings built at start-up, so static
 * initializers elsewhere may take a row's address but must not read the row.
 */
#include "userservice/calls/Endpoints.h"

// clang-format off
namespace {

using enum UserServiceError;
using enum HttpMethod;
using enum Endpoint::Access;

// Codes are looked up only in the table of the service that was called, since one number has
// several meanings: 10107 is UnknownClientTypeException here but UserReachedConnectLimitException
// for Facebook. A code that is not in the table becomes the plain UserServiceApiException.
constexpr ErrorCode LoginErrors[] = {
    {"10101", TokenExpiredException},             {"10102", UserIsBannedException},
    {"10103", RestrictedLoginException},          {"10104", InvalidTokenException},
    {"10105", DataCenterMismatchException},       {"10106", LastLoginDataNotFoundException},
    {"10107", UnknownClientTypeException},        {"10108", UnsupportedClientVersionException},
    {"10999", UnhandledException}};

// The codes are compared as whole strings, sign included: "-186002" is found, "186002" is not.
constexpr ErrorCode DeviceErrors[] = {
    {"-1", InternalErrorException},               {"-186002", UserStatusInactiveException},
    {"-186003", UserCredentialDoesNotExist},      {"-186005", CouldNotGenerateDeviceIdException}};

// ValidateResponse walks the whole table and keeps the last match, so a code must stand here once;
// a second row for it would silently replace the first.
constexpr ErrorCode FacebookErrors[] = {
    {"10100", FailedToParseTokenException},       {"10101", TokenExpiredException},
    {"10102", UserBlockedException},              {"10103", FacebookApiErrorException},
    {"10104", ConnectedWithDifferentFacebookAccountException},
    {"10105", UserDataInconsistencyException},    {"10106", UserDoesNotExistException},
    {"10107", UserReachedConnectLimitException},  {"10108", InvalidTokenException},
    {"20100", RetryableFacebookErrorException},   {"20101", FacebookInvalidAuthenticationException},
    {"20102", MissingFacebookPermissionException}, {"20103", CredentialAlreadyLinkedException}};

// Not interchangeable with the Facebook table: 10108 is LinkingDeletedCredentialException here and
// InvalidTokenException there.
constexpr ErrorCode AppleErrors[] = {
    {"10100", GenericClientBadRequestException},  {"10101", TokenExpiredException},
    {"10102", UserBlockedException},              {"10106", UserDoesNotExistException},
    {"10107", UserReachedConnectLimitException},  {"10108", LinkingDeletedCredentialException},
    {"10109", ConnectToItselfException},          {"10110", MergeDeletedCredentialException},
    {"10111", MergeUserIsDisabledException},      {"10999", InternalErrorException},
    {"20100", TokenMalformedException},           {"20101", TokenUntrustedClientException},
    {"20102", TokenDoesNotContainRequiredClaimsException}, {"20103", UnknownApplicationException}};

// Agrees with AppleErrors on 20101 to 20103, but 20100 is InvalidTokenException here and
// TokenMalformedException there.
constexpr ErrorCode GoogleErrors[] = {
    {"10100", InvalidRequestParametersException}, {"10101", TokenExpiredException},
    {"10102", UserBlockedException},              {"10999", InternalErrorException},
    {"20100", InvalidTokenException},             {"20101", TokenUntrustedClientException},
    {"20102", TokenDoesNotContainRequiredClaimsException}, {"20103", UnknownApplicationException}};

// 10101 is an invalid token here, while the login, Facebook, Apple and Google tables use it for an
// expired one.
constexpr ErrorCode QyxErrors[] = {
    {"10100", InvalidClientInputException},       {"10101", InvalidTokenException},
    {"10102", UserBlockedException},              {"10106", UserDoesNotExistException},
    {"10107", MergeLimitReachedException},        {"10200", MultiMergeException},
    {"10999", InternalErrorException}};

// An Endpoint keeps a reference to its client, and the client only a span over its table, so both
// need static storage and must outlive the rows. A client without a table reports each error code
// as the plain UserServiceApiException.
constexpr ApiClient
    Logins{"login-service", true, LoginErrors},
    UserInfo{"login-service"},
    Tracking{"login-tracking-service"},
    Devices{"mobile-user-registration-service", false, DeviceErrors},
    Installations{"installation-id-user-registration-service"},
    Facebook{"facebook-user-registration-service", true, FacebookErrors},
    Apple{"appleid-user-registration-service", false, AppleErrors},
    Google{"google-user-registration-service", false, GoogleErrors},
    Qyx{"qyx-user-registration-service", true, QyxErrors},
    External{"external-user-registration-service"};

// These names must match the values that LoginServiceApi::CallOf fills in; a key that stands only
// here would be sent as null. The text must stay above the rows, because objects of one file are
// initialized in order and the rows copy it.
const std::string ClientInformation =
    "clientType clientVersion clientLanguage timeZone platformType containerType marketType";
// The two literals join into one text, so the space after deviceName is what keeps it and
// osVersion two keys.
const std::string Report =
    "idForAdvertiser link linkType clientType guid deviceManufacturerName deviceModelName deviceName "
    "osVersion osName carrier appsflyerId ouid clientTime wifi";

}  // namespace

namespace LoginApi {
// The space after loginToken is needed: CreateRequest splits the keys at white space, and without
// it the first key would read loginTokenclientType and the token would not be sent. Login and
// Refresh are PLAIN because they are the calls that yield a session.
const Endpoint
    Login{Logins, "LoginAsync", Post, "v2/login/mobile", PLAIN, "loginToken " + ClientInformation},
    Refresh{Logins, "RefreshAsync", Post, "v2/refresh/mobile", PLAIN, "refreshToken " + ClientInformation},
    GetUserInfo{UserInfo, "GetUserInfoAsync", Get, "me", SESSION};
}

namespace TrackingApi {
// Each system sends the shared Report and puts its own ids in front; the web has none to add. The
// word "public" in the path has no say in how a call is sent: access decides, and these rows go
// through the service for sessions.
const Endpoint
    TrackIosLogin{Tracking, "TrackLogin", Post, "public/v2/track/ios", SESSION, "idForVendor " + Report},
    TrackAndroidLogin{Tracking, "TrackLogin", Post, "public/v2/track/android", SESSION,
        "androidId imei serialNumber " + Report},
    TrackWindowsLogin{Tracking, "TrackLogin", Post, "public/v2/track/windows", SESSION, "udid " + Report},
    TrackWebLogin{Tracking, "TrackLogin", Post, "public/v2/track/web", SESSION, Report};
}

namespace DeviceApi {
// Registration needs no session, and its keys form the JSON body. The deletions act within a
// session and are not POST, so their keys go into the query.
const Endpoint
    RegistrationApple{Devices, "RegistrationAppleAsync", Post,
        "migration/registration/apple", PLAIN,
        "clientTypeName guid idForVendor idForAdvertiser installationToken"},
    RegistrationAndroid{Devices, "RegistrationAndroidAsync", Post,
        "migration/registration/android", PLAIN,
        "clientTypeName guid androidId serialNumber idForAdvertiser installationToken"},
    RegistrationWindows{Devices, "RegistrationWindowsAsync", Post,
        "migration/registration/windows", PLAIN, "clientTypeName guid idForAdvertiser installationToken"},
    DeleteAppleCredential{Devices, "DeleteAppleCredentialAsync", Delete,
        "secure/registration/apple", SESSION, "clientTypeName guid idForVendor idForAdvertiser"},
    DeleteAndroidCredential{Devices, "DeleteAndroidCredentialAsync", Delete,
        "secure/registration/android", SESSION, "clientTypeName guid androidId idForAdvertiser"},
    DeleteWindowsCredential{Devices, "DeleteWindowsCredentialAsync", Delete,
        "secure/registration/windows", SESSION, "clientTypeName udid guid idForAdvertiser"};
}

namespace InstallationTokenApi {
// Register has no keys, so the body stays untouched in CreateRequest and the POST goes out without
// JSON content.
const Endpoint
    Register{Installations, "RegisterAsync", Post, "public/v1/registration", PLAIN},
    RefreshInstallationToken{Installations, "RefreshInstallationTokenAsync", Post,
        "public/v1/registration/refresh", PLAIN, "installationToken"};
}

namespace FacebookApi {
// The kind of token decides both path and key. With the application name "game" the first path
// becomes registration/game/accesstoken. A row that is used with ApiCall::With must have exactly
// one key, since With takes the whole text of keys as the name of its single value; with two keys,
// neither would be found and both would be sent as null.
const Endpoint
    RegisterWithAccessToken{Facebook, "Facebook RegisterWithAccessTokenAsync", Post,
        "registration/{}/accesstoken", PLAIN, "facebookAccessToken"},
    RegisterWithSignedRequest{Facebook, "Facebook RegisterWithSignedRequestAsync", Post,
        "registration/{}/signedrequest", PLAIN, "facebookSignedRequest"},
    RegisterWithLimitedLoginToken{Facebook, "Facebook RegisterWithLimitedLoginTokenAsync", Post,
        "registration/{}/openid", PLAIN, "facebookOpenIdToken"},
    ConnectWithAccessToken{Facebook, "Facebook ConnectWithAccessTokenAsync", Post,
        "v2/connect/{}/accesstoken", SESSION, "facebookAccessToken"},
    ConnectWithSignedRequest{Facebook, "Facebook ConnectWithSignedRequestAsync", Post,
        "v2/connect/{}/signedrequest", SESSION, "facebookSignedRequest"},
    ConnectWithLimitedLoginToken{Facebook, "Facebook ConnectWithLimitedLoginTokenAsync", Post,
        "v2/connect/{}/openid", SESSION, "facebookOpenIdToken"},
    EvaluateConnectWithAccessToken{Facebook, "Facebook EvaluateConnectWithAccessTokenAsync", Get,
        "v2/connect/{}/evaluation/accesstoken", SESSION, "facebookAccessToken"},
    EvaluateConnectWithSignedRequest{Facebook, "Facebook EvaluateConnectWithSignedRequestAsync", Get,
        "v2/connect/{}/evaluation/signedrequest", SESSION, "facebookSignedRequest"},
    EvaluateConnectWithLimitedLoginToken{Facebook, "Facebook EvaluateConnectWithLimitedLoginTokenAsync", Get,
        "v2/connect/{}/evaluation/openid", SESSION, "facebookOpenIdToken"};
}

namespace AppleApi {
// The evaluation is a GET, so there the identity token travels in the query; the other two carry
// it in the JSON body.
const Endpoint
    RegisterWithIdToken{Apple, "RegisterWithIdTokenAsync", Post,
        "registration/{}/identitytoken", PLAIN, "identityToken"},
    ConnectWithIdToken{Apple, "ConnectWithIdTokenAsync", Post,
        "connect/{}/identitytoken", SESSION, "identityToken"},
    EvaluateConnectWithIdToken{Apple, "EvaluateConnectWithIdTokenAsync", Get,
        "connect/{}/evaluation/identitytoken", SESSION, "identityToken"};
}

namespace GoogleApi {
const Endpoint
    RegisterWithIdToken{Google, "RegisterWithIdTokenAsync", Post, "registration/{}/idtoken", PLAIN,
        "idToken"},
    ConnectWithIdToken{Google, "ConnectWithIdTokenAsync", Post, "connect/{}/idtoken", SESSION, "idToken"};
}

namespace QyxApi {
// The same kind of call uses two key names, accessToken and qyxAccessToken. ApiCall::With takes
// the name from the row, so its callers need not tell them apart. These paths have no "{}", so an
// application name has no effect.
const Endpoint
    Register{Qyx, "QyxConnect RegisterAsync", Post, "registration", PLAIN, "accessToken"},
    Connect{Qyx, "QyxConnect ConnectAsync", Post, "v2/connect", SESSION, "qyxAccessToken"},
    EvaluateConnect{Qyx, "QyxConnect EvaluateConnectAsync", Get,
        "v2/connect/evaluation", SESSION, "qyxAccessToken"};
}

namespace ExternalApi {
// Register proves the user by a token and needs no session, while Connect sends a bare id and
// relies on the session.
const Endpoint
    RegisterWithExternalToken{External, "RegisterWithExternalTokenAsync", Post,
        "public/registration/external-token", PLAIN, "externalToken"},
    Connect{External, "ConnectAsync", Post, "public/connect", SESSION, "externalId"};
}
// clang-format on
