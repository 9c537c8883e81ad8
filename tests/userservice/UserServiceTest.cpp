// The user-service library against the server, without the game.
#include <gtest/gtest.h>

#include <sstream>

#include "backend/BackendServices.h"
#include "backend/connection/ZkvEnvironment.h"
#include "engine/Engine.h"
#include "engine/Files.h"
#include "engine/Web.h"
#include "framework/ServiceContainer.h"
#include "platform/AppTracking.h"
#include "platform/System.h"
#include "server/TestServer.h"
#include "userservice/AuthorizedHttpServiceDecorator.h"
#include "userservice/Services.h"
#include "userservice/UserServiceFacade.h"

namespace {

using server::Fault;
using enum Authenticator::Kind;

// Given to both Fail and Heard, which here take a piece of the request text, such as "/me" or
// "DELETE", as well as a whole "METHOD /path".
constexpr const char* Refresh = "/v2/refresh/mobile";
const Authenticator Device{StandaloneUserAuthenticator, "static-android-google"};

// Splits at white space and skips leading blanks, so key lists may begin with a space and an empty
// text gives an empty list. The empty braces are the end iterator.
std::vector<std::string> Words(const std::string& text) {
  std::istringstream in(text);
  return {std::istream_iterator<std::string>(in), {}};
}

// Answers most facts with their own enum name, so that a tracking report shows which fact went
// into which field. The exceptions drive the fallbacks: a fact that throws, a model that repeats
// its manufacturer, and an empty bluetooth name.
struct Phone final : ISystem {
  int SdkLevel() const override { return 19; }
  std::optional<std::string> Read(Fact fact) const override {
    if (fact == Fact::OLD_DEVICE_ID) throw std::runtime_error("no permission");
    return fact == Fact::MODEL                   ? "manufacturer X1"
           : fact == Fact::SYSTEM_BLUETOOTH_NAME ? ""
                                                 : std::string(EnumName(fact));
  }
  std::shared_ptr<IHttpPlugin> HttpPlugin() override { return nullptr; }
  void DataChanged() override {}
};

// Runs the real services against a test server, with one engine clock driving both. GoogleTest
// makes a new fixture for each test, so request counts and recorded errors start from nothing.
// Time moves through Frame alone, which Settled, Outcome and Skip call.
class UserServiceTest : public testing::Test {
 protected:
  UserServiceTest() { Restart(); }

  // Plays the part of an app restart: the container is replaced while the engine, the files and
  // the server stay. Whatever the new services know of an earlier login therefore comes from
  // storage. Changes to the modules also take effect here and not before.
  void Restart() {
    // The old container is let go first, so that old and new services don't stand side by side
    // over the same files.
    services.reset();
    ContainerBuilder builder;
    RegisterBackendAccess(builder);
    RegisterUserService(builder, modules);
    builder.RegisterInstance(std::make_shared<ZkvEnvironment>(backend->Url())).As<IZkvEnvironment>();
    builder.Register<JsonDtoFormatter>().As<IDtoFormatter>();
    builder.Register<NoAppTracking>().As<IAppTracking>();
    builder.Register<Phone>().As<ISystem>();
    services = builder.Build();
  }

  // A frame begins when every answer is there that the server doesn't hold back.
  void Frame() {
    // A request counts as coming when its local port isn't among those the server is holding. Held
    // ones must be left out: the server's time moves further down in this method, so waiting here
    // for a delayed answer would never end.
    const auto comes = [&](auto& request) {
      return std::ranges::count(backend->Held(), request->localPort.load()) == 0;
    };
    while (std::ranges::any_of(WebRequest::UnderWay(backend->Url()), comes)) usleep(100);
    // The engine goes first and the server then takes over its clock before Tick, so both agree on
    // when tokens expire and when a late answer is due.
    engine.Frame(0.1);
    backend.now = engine.clock.utcMilliseconds.load();
    backend->Tick();
  }
  template <class T>
  IPromise<T> Settled(IPromise<T> promise) {
    // 300 frames of 0.1 are 30 seconds of game time, well beyond the 3 and 5 second delays used
    // below. A promise that is still pending after that is returned as it is, so callers who read
    // its value rely on it having settled.
    for (int i = 0; i < 300 && promise->State() == PromiseState::Pending; i++) Frame();
    Frame();  // and the report of a login
    return promise;
  }
  template <class T>
  std::string Outcome(IPromise<T> promise) {
    // Turns every ending into a text, so that a failed comparison names the exception that came
    // instead. A promise that never settles shows up as "pending" and doesn't hang the test.
    if (Settled(promise)->State() == PromiseState::Pending) return "pending";
    return promise->Error() ? promise->Error()->TypeName() : "done";
  }
  // The frame after the jump hands the new time to the server; without it the server would still
  // judge tokens by the old time.
  void Skip(server::Moment time) {
    engine.clock.utcMilliseconds += time;
    Frame();
  }

  // Resolved anew on each call because Restart replaces the container. Don't keep the reference
  // across a Restart.
  UserServiceFacade& Users() { return *services->Resolve<UserServiceFacade>(); }
  AuthorizationContextProvider& Contexts() { return *services->Resolve<AuthorizationContextProvider>(); }
  // Asks the server for the user id and so adds a "/me" request of its own. Tests that count
  // requests take their starting count after calling this.
  std::string LogIn(const Authenticator& who = Device) {
    EXPECT_EQ(Outcome(Users().LoginAsync(who, {})), "done");
    return Settled(Users().GetUserInfoAsync({}))->Value().userId;
  }
  // The person decides whose credential it is: 101 by default, while a test that needs a second,
  // separate account passes another number.
  Authenticator Social(Authenticator::Kind kind = FacebookAccessToken, server::Id person = 101) {
    return {kind, Device.ClientType, SocialToken(backend.Stranger(), person)};
  }
  std::size_t Heard(const char* request) { return backend.Heard(request).size(); }
  static std::string SessionFile() { return Files::DataFolder() + "/UserService.AuthorizationContext"; }

  // The order of these members matters. The server and the modules must exist before the
  // constructor body calls Restart, and destruction runs backwards, so the services go before the
  // server and the engine they work with.
  Engine engine{{.drawing = false, .utcMilliseconds = TestServer::Start}};
  TestServer backend;
  std::vector<std::string> trackingErrors;
  // One entry for each kind of login. The text beside a kind becomes a part of the request path:
  // with "mobile" the Facebook registration goes to "/registration/mobile", where the endpoint
  // table below, sending "app", expects "/registration/app/...".
  UserServiceModules modules{
      .logins = {{StandaloneUserAuthenticator},
                 {ExternalToken},
                 {FacebookAccessToken, "mobile"},
                 {FacebookSignedRequest, "mobile"},
                 {AppleIdToken, "zkv-mobile"},
                 {GoogleIdToken, "g"},
                 {InstallationToken},
                 {InstallationTokenOrDeviceId}},
      .client = {"1.0", [] { return "en"; }, "app", "android", "googleplay"},
      .observer = {[this](const Exception& e) { trackingErrors.push_back(e.TypeName()); }}};
  // Declared last and so destroyed first: the observer above holds a pointer to the fixture and
  // writes to trackingErrors, which must still be there while services live.
  std::unique_ptr<Container> services;
};

// ---- Every endpoint

struct Service {
  // Goes between the method and the path of a row: "GET /me" under "/login-service" is heard as
  // "GET /login-service/me".
  std::string root;
  std::string errors;  // a code, then its type without "Exception"
  // Chooses the exception expected when no answer arrives: NoApiResponseException if true,
  // NoResponseException otherwise.
  bool namesTheAddress = false;
};
// Holds its endpoint and service by reference, so both must outlive the table; the services are
// namespace constants defined above it.
struct Row {
  const Endpoint& endpoint;
  const Service& service;
  // The request is a method and a path with a blank between. The keys are the complete form: a
  // POST body with one member more or less fails the test.
  std::string request, keys;
  // Whether the request must carry the sessionToken header; its absence is checked as strictly as
  // its presence.
  bool session;
  std::string answer = {};  // a member of the server's; "-": it has no such service
};

// clang-format off
const Service
    Logins{"/login-service", "10101 TokenExpired 10102 UserIsBanned 10103 RestrictedLogin 10104 InvalidToken "
        "10105 DataCenterMismatch 10106 LastLoginDataNotFound 10107 UnknownClientType "
        "10108 UnsupportedClientVersion 10999 Unhandled", true},
    UserInfo{"/login-service", "10102 UserServiceApi"},
    Tracking{"/login-tracking-service/public/v2/track", "10101 UserServiceApi"},
    Devices{"/mobile-user-registration-service", "-1 InternalError -186002 UserStatusInactive "
        "-186003 UserCredentialDoesNotExist -186005 CouldNotGenerateDeviceId 10101 UserServiceApi"},
    Installations{"/installation-id-user-registration-service/public/v1", "10101 UserServiceApi"},
    Facebook{"/facebook-user-registration-service", "10100 FailedToParseToken 10101 TokenExpired "
        "10102 UserBlocked 10103 FacebookApiError 10104 ConnectedWithDifferentFacebookAccount "
        "10105 UserDataInconsistency 10106 UserDoesNotExist 10107 UserReachedConnectLimit 10108 InvalidToken "
        "20100 RetryableFacebookError 20101 FacebookInvalidAuthentication 20102 MissingFacebookPermission "
        "20103 CredentialAlreadyLinked 10999 UserServiceApi", true},
    Apple{"/appleid-user-registration-service", "10100 GenericClientBadRequest 10101 TokenExpired "
        "10102 UserBlocked 10106 UserDoesNotExist 10107 UserReachedConnectLimit 10108 LinkingDeletedCredential "
        "10109 ConnectToItself 10110 MergeDeletedCredential 10111 MergeUserIsDisabled 10999 InternalError "
        "20100 TokenMalformed 20101 TokenUntrustedClient 20102 TokenDoesNotContainRequiredClaims "
        "20103 UnknownApplication 10200 UserServiceApi"},
    Google{"/google-user-registration-service", "10100 InvalidRequestParameters 10101 TokenExpired "
        "10102 UserBlocked 10999 InternalError 20100 InvalidToken 20101 TokenUntrustedClient "
        "20102 TokenDoesNotContainRequiredClaims 20103 UnknownApplication 10106 UserServiceApi"},
    Qyx{"/qyx-user-registration-service", "10100 InvalidClientInput 10101 InvalidToken 10102 UserBlocked "
        "10106 UserDoesNotExist 10107 MergeLimitReached 10200 MultiMerge 10999 InternalError "
        "20100 UserServiceApi", true},
    External{"/external-user-registration-service/public", "10111 UserServiceApi"};

// Begins with a blank because it is appended to another key, as in "loginToken" + Client. Without
// it the two names would run together into one.
const std::string Client = " clientType clientVersion clientLanguage timeZone platformType containerType marketType";
const std::string Report = " idForAdvertiser link linkType clientType guid deviceManufacturerName deviceModelName "
    "deviceName osVersion osName carrier appsflyerId ouid clientTime wifi";
const std::string FB = "facebookAccessToken", Signed = "facebookSignedRequest", OpenId = "facebookOpenIdToken";

// Each row is sent once for every error of its service, then with lost answers, then successfully.
// An empty last column means that the content of the answer isn't looked at.
const Row Rows[] = {
    {LoginApi::Login, Logins, "POST /v2/login/mobile", "loginToken" + Client, false, "sessionToken"},
    {LoginApi::Refresh, Logins, "POST /v2/refresh/mobile", "refreshToken" + Client, false, "refreshToken"},
    {LoginApi::GetUserInfo, UserInfo, "GET /me", "", true, "userId"},
    {TrackingApi::TrackAndroidLogin, Tracking, "POST /android", "androidId imei serialNumber" + Report, true},
    {TrackingApi::TrackIosLogin, Tracking, "POST /ios", "idForVendor" + Report, true},
    {TrackingApi::TrackWindowsLogin, Tracking, "POST /windows", "udid" + Report, true},
    {TrackingApi::TrackWebLogin, Tracking, "POST /web", Report, true},
    {DeviceApi::RegistrationAndroid, Devices, "POST /migration/registration/android",
        "clientTypeName guid androidId serialNumber idForAdvertiser installationToken", false, "loginToken"},
    {DeviceApi::RegistrationApple, Devices, "POST /migration/registration/apple",
        "clientTypeName guid idForVendor idForAdvertiser installationToken", false, "loginToken"},
    {DeviceApi::RegistrationWindows, Devices, "POST /migration/registration/windows",
        "clientTypeName guid idForAdvertiser installationToken", false, "loginToken"},
    {DeviceApi::DeleteAndroidCredential, Devices, "DELETE /secure/registration/android",
        "clientTypeName guid androidId idForAdvertiser", true},
    {DeviceApi::DeleteAppleCredential, Devices, "DELETE /secure/registration/apple",
        "clientTypeName guid idForVendor idForAdvertiser", true},
    {DeviceApi::DeleteWindowsCredential, Devices, "DELETE /secure/registration/windows",
        "clientTypeName udid guid idForAdvertiser", true},
    {InstallationTokenApi::Register, Installations, "POST /registration", "", false, "-"},
    {InstallationTokenApi::RefreshInstallationToken, Installations, "POST /registration/refresh",
        "installationToken", false, "-"},
    {FacebookApi::ConnectWithAccessToken, Facebook, "POST /v2/connect/app/accesstoken", FB, true},
    {FacebookApi::ConnectWithSignedRequest, Facebook, "POST /v2/connect/app/signedrequest", Signed, true},
    {FacebookApi::ConnectWithLimitedLoginToken, Facebook, "POST /v2/connect/app/openid", OpenId, true},
    {FacebookApi::RegisterWithAccessToken, Facebook, "POST /registration/app/accesstoken", FB, false, "loginToken"},
    {FacebookApi::RegisterWithSignedRequest, Facebook, "POST /registration/app/signedrequest", Signed, false,
        "loginToken"},
    {FacebookApi::RegisterWithLimitedLoginToken, Facebook, "POST /registration/app/openid", OpenId, false,
        "loginToken"},
    {FacebookApi::EvaluateConnectWithAccessToken, Facebook, "GET /v2/connect/app/evaluation/accesstoken", FB,
        true, "connectType"},
    {FacebookApi::EvaluateConnectWithSignedRequest, Facebook, "GET /v2/connect/app/evaluation/signedrequest",
        Signed, true, "connectType"},
    {FacebookApi::EvaluateConnectWithLimitedLoginToken, Facebook, "GET /v2/connect/app/evaluation/openid", OpenId,
        true, "connectType"},
    {AppleApi::ConnectWithIdToken, Apple, "POST /connect/app/identitytoken", "identityToken", true},
    {AppleApi::RegisterWithIdToken, Apple, "POST /registration/app/identitytoken", "identityToken", false,
        "loginToken"},
    {AppleApi::EvaluateConnectWithIdToken, Apple, "GET /connect/app/evaluation/identitytoken", "identityToken",
        true, "connectType"},
    {GoogleApi::RegisterWithIdToken, Google, "POST /registration/app/idtoken", "idToken", false, "-"},
    {GoogleApi::ConnectWithIdToken, Google, "POST /connect/app/idtoken", "idToken", true, "-"},
    {QyxApi::Register, Qyx, "POST /registration", "accessToken", false, "-"},
    {QyxApi::Connect, Qyx, "POST /v2/connect", "qyxAccessToken", true, "-"},
    {QyxApi::EvaluateConnect, Qyx, "GET /v2/connect/evaluation", "qyxAccessToken", true, "-"},
    {ExternalApi::RegisterWithExternalToken, External, "POST /registration/external-token", "externalToken", false,
        "loginToken"},
    {ExternalApi::Connect, External, "POST /connect", "externalId", true}};
// clang-format on

TEST_F(UserServiceTest, EveryEndpointSpeaksItsFormAndKnowsItsErrors) {
  UserServiceApi& api = *services->Resolve<UserServiceApi>();
  const std::string social = *Social().Token;
  for (const Row& row : Rows) {
    const std::string method = Words(row.request)[0],
                      request = method + " " + row.service.root + Words(row.request)[1];
    SCOPED_TRACE(request);
    LogIn();
    // A value that no form has. It must not reach the server, which the count of body members at
    // the end of the loop would show.
    JsonValue values = JsonValue::Object({{"unasked", 1}});
    // The added characters have a meaning in a query or need encoding, so a value that comes back
    // unchanged proves that it was escaped and decoded properly.
    for (auto& key : Words(row.keys)) values.Set(key, key + " +&=é");
    // From here on, made-up values are replaced by real ones that the server can accept. This has
    // to come after the loop above, which would overwrite them again.
    for (auto& key : {FB, Signed, OpenId, std::string("identityToken")}) values.Set(key, social);
    values.Set("guid", services->Resolve<DeviceGuidProvider>()->GetDeviceGuid());
    values.Set("refreshToken", Contexts().Context().RefreshToken->Value);
    // Registers without logging in, which yields a login token that hasn't been used yet. It is
    // fetched for each row, like the refresh token of the login just made.
    values.Set(
        "loginToken",
        Settled(services->Resolve<RegistrationFacade>()->RegisterAsync(Device, {}))->Value().LoginToken);
    const auto send = [&] { return Settled(api.Send({&row.endpoint, values, "app"}, {})); };

    const auto errors = Words(row.service.errors);
    // Codes and types alternate, so the step is two: "10101 TokenExpired" is read as code "10101"
    // and type "TokenExpired".
    for (std::size_t i = 0; i < errors.size(); i += 2) {
      backend->Fail(request, {.status = 400, .body = JsonValue::Object({{"code", errors[i]}})});
      const ExceptionPtr error = send()->Error();
      ASSERT_TRUE(error);
      const std::string& type = errors[i + 1];
      // Some types carry the suffix and some don't, so either form is accepted.
      EXPECT_TRUE(error->TypeName() == type || error->TypeName() == type + "Exception") << errors[i];
      // Callers can catch token trouble by its base class. TokenExpired, TokenMalformed and
      // InvalidToken must derive from it, while UserIsBanned or InternalError must not.
      EXPECT_EQ(bool(error.As<TokenException>()), type.starts_with("Token") || type == "InvalidToken")
          << type;
    }
    // Losing one answer isn't enough to bring out an error, since the request may be sent again.
    // After four in a row the sender must have given up.
    backend->Fail(request, {.status = 400, .answer = Fault::LOST, .times = 4});
    EXPECT_EQ(send()->Error()->TypeName(),
              row.service.namesTheAddress ? "NoApiResponseException" : "NoResponseException");

    // The server can't answer these rows by itself, so an empty 204 takes the place of its answer
    // and has to count as success.
    if (row.answer == "-") backend->Fail(request, {.status = 204});
    const auto call = send();
    ASSERT_FALSE(call->Error()) << call->Error()->ToString();
    // Length 0 means nothing to check and length 1 is the "-" mark; anything longer names a member
    // that the answer must have.
    if (row.answer.size() > 1) EXPECT_TRUE(JsonValue::Parse(call->Value().Content).Has(row.answer));
    EXPECT_EQ(call->Value().Request.ContainsHeader("sessionToken"), row.session);
    // The last request heard is the one just sent, as long as nothing else is sent between the
    // call and this line.
    const server::Exchange heard = backend.Heard().back();
    EXPECT_EQ(heard.request, request);
    for (auto& key : Words(row.keys))
      EXPECT_EQ((method == "POST" ? heard.body : heard.query)[key], values[key]) << key;
    // A GET or DELETE carries its values in the query, so its body must be empty.
    EXPECT_EQ(heard.body.Size(), method == "POST" ? Words(row.keys).size() : 0);
    // The credential behind the session has just been deleted. Dropping the context lets the next
    // row log in from a clean start.
    if (method == "DELETE") Contexts().RemoveContext();
  }
}

TEST_F(UserServiceTest, AnswersThatAreOfNoUseFailTheLogin) {
  // A 200 must hold usable tokens, and a 201 fails even though it has both. The code ' 10102' with
  // its leading blank isn't taken for 10102, so the general exception comes and not
  // UserIsBannedException.
  for (auto [status, body, outcome] :
       {std::tuple{200, "{}", "InvalidApiResponseException"},
        {200, "null", "InvalidApiResponseException"},
        {200, "[1]", "InvalidApiResponseException"},
        {201, "{'sessionToken': 'a', 'refreshToken': 'b'}", "ApiResponseException"},
        {429, "'a page'", "ApiResponseException"},
        {400, "{'code': ' 10102'}", "UserServiceApiException"}}) {
    backend->Fail("/v2/login/mobile", {.status = status, .body = Json(body)});
    EXPECT_EQ(Outcome(Users().LoginAsync(Device, {})), outcome) << body;
    // A failed login may leave a session neither in memory nor on disk, or the next start would
    // try to use it.
    EXPECT_FALSE(Contexts().IsLoggedIn(false) || Files::Exists(SessionFile()));
  }
  // The answer has no description, so its place in the message stays empty while the code and the
  // incident id are still given.
  backend->Fail("/v2/login/mobile", {.status = 403, .body = Json("{'code': '10102', 'incidentId': 'i7'}")});
  EXPECT_EQ(Settled(Users().LoginAsync(Device, {}))->Error()->Message(),
            "API response status code: 403 endpoint method name: LoginAsync, error code: 10102, error "
            "description: , "
            "incident id: i7");
}

// ---- The session

TEST_F(UserServiceTest, TenRequestsAtOnceCauseOneRefresh) {
  const std::string user = LogIn();
  for (bool expired : {true, false}) {
    SCOPED_TRACE(expired ? "the token has expired" : "the server has forgotten it");
    // Both counts are taken after the login and again in each round, since the server's list keeps
    // growing.
    const std::size_t refreshes = Heard(Refresh), asked = Heard("/me");
    if (expired) {
      Skip(2 * server::Hour);
    } else {
      // The client can't tell that its token is gone. All ten requests go out, are refused with
      // 401 and are sent again after the refresh, which makes 20; an expired token is noticed
      // beforehand and makes only 10.
      backend->Do([](server::Call& c) { c.db.Do("delete from sessions"); });
      // The late refusal concerns a token that has been replaced by then. It must lead to a repeat
      // with the new token and not to a second refresh.
      backend->Fail("/me", {.late = 5 * server::Second});  // one hears its 401 when the others are through
    }
    std::vector<IPromise<UserInfoResponse>> calls;
    for (int i = 0; i < 10; i++) calls.push_back(Users().GetUserInfoAsync({}));
    // A relogin asked for meanwhile has to join the refresh under way, or the count below would be
    // two.
    const auto relogin = Users().ReloginAsync({});
    for (auto& call : calls) EXPECT_EQ(Settled(call)->Value().userId, user);
    EXPECT_EQ(relogin->State(), PromiseState::Resolved);
    EXPECT_EQ(Heard(Refresh), refreshes + 1);
    EXPECT_EQ(Heard("/me"), asked + (expired ? 10 : 20));
  }
}

TEST_F(UserServiceTest, RequestsOfOtherThreadsShareTheRefreshToo) {
  LogIn();
  Skip(2 * server::Hour);
  const auto http = services->Resolve<AuthorizedHttpServiceDecorator>();
  // Sized beforehand so that each thread assigns to its own element and the vector never moves
  // while they run.
  std::vector<IPromise<HttpResponseWithStringContent>> calls(10);
  {
    // The threads are joined at the end of this block, so the promises are read only after every
    // one has been assigned. The frame inside may run while some threads are still sending.
    std::vector<std::jthread> threads;
    for (auto& call : calls)
      threads.emplace_back([&] {
        call = http->GetStringResponseAsync({HttpMethod::Get, backend->Url() + "/login-service/me"}, {});
      });
    Frame();
  }
  for (auto& call : calls) EXPECT_EQ(Settled(call)->Value().StatusCode, 200);
  EXPECT_EQ(Heard(Refresh), 1u);
}

TEST_F(UserServiceTest, OnlyTheBackendsRefusalEndsASession) {
  struct Case {
    Fault fault;
    const char* outcome;
    bool ends;
  };
  // A refused token and a banned user end the session. A wrong data center, a server error and a
  // broken answer say nothing final about the token, so the session must survive them.
  for (auto& [fault, outcome, ends] :
       {Case{{.status = 400, .body = Json("{'code': '10104'}")}, "UnauthorizedException", true},
        {{.status = 403, .body = Json("{'code': '10102'}")}, "UserIsBannedException", true},
        {{.status = 400, .body = Json("{'code': '10105'}")}, "DataCenterMismatchException", false},
        {{.status = 500, .times = 4}, "ApiResponseException", false},
        {{.answer = Fault::HALF, .times = 4}, "NoApiResponseException", false}}) {
    LogIn();
    Skip(2 * server::Hour);
    backend->Fail(Refresh, fault);
    EXPECT_EQ(Outcome(Users().GetUserInfoAsync({})), outcome);
    // The file must exist exactly when the session hasn't ended; that is why the two values have
    // to differ.
    EXPECT_NE(Files::Exists(SessionFile()), ends) << outcome;
    // With the session gone, a call fails for want of a login. With it kept, the still expired
    // token is refreshed again, this time successfully.
    EXPECT_EQ(Outcome(Users().GetUserInfoAsync({})), ends ? "InvalidOperationException" : "done");
  }
  const std::size_t refreshes = Heard(Refresh);
  // The refusals go on after the token was renewed. The call must then give up after one refresh
  // and not go round in circles.
  backend->Fail("/me", {.status = 401, .times = 3});
  EXPECT_EQ(Settled(Users().GetUserInfoAsync({}))->Error()->Message(), "Unauthorized");
  EXPECT_EQ(Heard(Refresh), refreshes + 1);
}

TEST_F(UserServiceTest, WhatWasBegunForOneLoginNeverTouchesTheNext) {
  // The delay leaves time to log in as somebody else before the answer to the old request arrives.
  const Fault lateRefusal{.status = 400, .body = Json("{'code': '10104'}"), .late = 3 * server::Second};
  const Fault late{.late = 3 * server::Second}, late401{.status = 401, .late = 3 * server::Second};
  for (auto& [request, fault] : {std::pair{Refresh, late}, {Refresh, lateRefusal}, {"/me", late401}}) {
    const std::string device = LogIn();
    // The refresh cases need an expired token to cause a refresh at all. The "/me" case needs a
    // valid one, so that the request itself is sent and refused late.
    if (request == Refresh) Skip(2 * server::Hour);
    backend->Fail(request, fault);
    const auto call = Users().GetUserInfoAsync({});
    // Gets the old request on its way before the login changes.
    Frame();
    const std::string social = LogIn(Social());
    EXPECT_EQ(Outcome(call), "LoginChangedException") << request << fault.status;
    // Starting again from the file shows whether the late answer overwrote or removed the stored
    // session of the second login.
    Restart();
    EXPECT_EQ(Outcome(Users().ReloginAsync({})), "done");
    EXPECT_EQ(Settled(Users().GetUserInfoAsync({}))->Value().userId, social);
  }
}

TEST_F(UserServiceTest, StoredSessionsOfEveryFormAreRead) {
  const std::string user = LogIn();
  // Seventeen characters reach just past the minutes; the seconds depend on how many frames the
  // login took.
  EXPECT_EQ(
      JsonValue::Parse(*Files::Read(SessionFile()))["RefreshToken"]["ExpirationTimeUtc"].Text().substr(0, 17),
      "2024-07-30T12:00:");
  // The '@' marks where the current refresh token is put in, since its value is known only after
  // the login in the loop.
  const auto ending = [](const char* time) {
    return std::string("{'Value': '@', 'ExpirationTimeUtc': '") + time + "'}";
  };
  // A bare string is a token without an ending. The times are compared in UTC: 11:30 at -01:00 is
  // 12:30 and still ahead of the test's clock, while 11:30Z has already passed.
  for (auto [stored, good] : {std::pair{std::string("'@'"), true},
                              {ending("9999-12-31T23:59:59.9999999"), true},
                              {ending("9999-12-31T23:59:59.9999999Z"), true},
                              {ending("2024-05-01T11:30:00-01:00"), true},
                              {ending("2024-05-01T11:30:00Z"), false},
                              {"{'Value': null}", false},
                              {"[]", false}}) {
    LogIn();
    // The loop variable is a copy of the row, so the text may be changed in place.
    if (auto at = stored.find('@'); at != stored.npos)
      stored.replace(at, 1, Contexts().Context().RefreshToken->Value);
    Files::Write(SessionFile(),
                 Json("{'ClientType': 'c', 'SessionToken': null, 'RefreshToken': " + stored + "}").Write());
    Restart();
    // A stored session isn't taken up by itself: until ReloginAsync has been called, requests fail
    // as if nobody had logged in.
    EXPECT_EQ(Outcome(Users().GetUserInfoAsync({})), "InvalidOperationException");
    EXPECT_EQ(Outcome(Users().ReloginAsync({})), good ? "done" : "LoginFailedException") << stored;
  }
  // No ending can be read from the refresh token 'b', so it is stored with the latest possible
  // time and not as expired.
  backend->Fail("/v2/login/mobile",
                {.status = 200, .body = Json("{'sessionToken': 'a', 'refreshToken': 'b'}")});
  Settled(Users().LoginAsync(Device, {}));
  EXPECT_EQ(JsonValue::Parse(*Files::Read(SessionFile()))["RefreshToken"]["ExpirationTimeUtc"].Text(),
            "9999-12-31T23:59:59.9999999");
}

TEST_F(UserServiceTest, AGuidThatCantBeReadIsKeptAside) {
  const std::string file = Files::DataFolder() + "/UserService.DeviceAuthenticationContext";
  // Cut off in the middle, as after an interrupted write. A new guid must replace it, stay the
  // same on the next call, and leave the old text in a file beside it.
  Files::Write(file, R"({"Value":"0123)");
  const std::string guid = services->Resolve<DeviceGuidProvider>()->GetDeviceGuid();
  EXPECT_TRUE(testing::internal::RE::FullMatch(guid, "[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}")) << guid;
  EXPECT_EQ(services->Resolve<DeviceGuidProvider>()->GetDeviceGuid(), guid);
  EXPECT_EQ(Files::Read(file + ".unreadable"), R"({"Value":"0123)");
}

// ---- Flows

TEST_F(UserServiceTest, EachNewSessionIsReportedAndNobodyWaitsForThat) {
  // The report fails, yet the login resolves; the failure reaches only the observer.
  backend->Fail("/track", {.status = 400, .body = Json("{}")});
  EXPECT_TRUE(Settled(Users().LoginAsync(Device, {}))->Value());
  EXPECT_EQ(trackingErrors, std::vector<std::string>{"UserServiceApiException"});
  EXPECT_FALSE(Settled(Users().LoginAsync(Device, {}))->Value());
  Settled(Users().ReloginAsync({}));
  // Still one after two logins and a relogin: within one run the report isn't repeated, not even
  // after it failed.
  ASSERT_EQ(Heard("/track/android"), 1u);
  const JsonValue report = backend.Heard("/track")[0].body;
  // The model has lost its manufacturer, the empty bluetooth name has given way to the next
  // source, and the fact that threw is sent as an empty text.
  for (auto [key, value] : {std::pair{"deviceModelName", "X1"},
                            {"deviceName", "SECURE_BLUETOOTH_NAME"},
                            {"serialNumber", "OLD_SERIAL"},
                            {"imei", ""},
                            {"clientType", "static-android-google"}})
    EXPECT_EQ(report[key].Text(), value);

  for (auto [platform, path] :
       {std::pair{ClientPlatform::Ios, "/track/ios"}, {ClientPlatform::Windows, "/track/windows"}}) {
    // The platform is read when the services are built, hence the restart. A new run reports
    // again, even though the session is only resumed.
    modules.platform = platform;
    Restart();
    EXPECT_EQ(Outcome(Users().ReloginAsync({})), "done");
    EXPECT_EQ(Heard(path), 1u);
  }
}

TEST_F(UserServiceTest, OnlyFacebooksOwnHiccupsAreTriedOnceMore) {
  struct Case {
    Authenticator::Kind kind;
    const char* code;
    int times;
    std::size_t sent;
    const char* outcome;
  };
  // 20100 fails twice and its error comes through after the second try. 10103 is tried again for
  // an access token, and then succeeds, but not for a signed request.
  for (auto [kind, code, times, sent, outcome] :
       {Case{FacebookAccessToken, "20100", 2, 2, "RetryableFacebookErrorException"},
        {FacebookAccessToken, "20101", 1, 1, "FacebookInvalidAuthenticationException"},
        {FacebookSignedRequest, "10103", 1, 1, "FacebookApiErrorException"},
        {FacebookAccessToken, "10103", 1, 2, "done"}}) {
    const std::size_t before = Heard("/registration/mobile");
    backend->Fail("/registration/mobile",
                  {.status = 400, .body = JsonValue::Object({{"code", code}}), .times = times});
    EXPECT_EQ(Outcome(Users().LoginAsync(Social(kind), {})), outcome);
    EXPECT_EQ(Heard("/registration/mobile") - before, sent) << outcome;
  }
}

TEST_F(UserServiceTest, AConnectedCredentialLeadsToTheSameUser) {
  const Authenticator taken = Social(AppleIdToken, 102), free = Social();
  EXPECT_EQ(Outcome(Users().ConnectAsync(free, {})), "InvalidOperationException");
  // Gives the Apple credential a user of its own, so that it can't be connected to the device's
  // user afterwards.
  LogIn(taken);
  const std::string user = LogIn();
  const auto evaluation = Settled(Users().EvaluateConnectAsync(free, {}))->Value();
  EXPECT_TRUE(evaluation.ConnectAvailable && evaluation.ConnectType == ConnectType::Link);
  EXPECT_FALSE(Settled(Users().EvaluateConnectAsync(taken, {}))->Value().ConnectAvailable);
  EXPECT_EQ(Outcome(Users().ConnectAsync(taken, {})), "AccountConnectUnavailableException");
  EXPECT_EQ(Outcome(Users().EvaluateConnectAsync({AppleIdToken, {}, "forged"}, {})),
            "AccountEvaluateConnectFailedException");
  EXPECT_EQ(
      Settled(Users().ConnectAsync(Device, {}))->Error()->Message(),
      "Connect is not available for authenticator UserService.Authenticators.StandaloneUserAuthenticator");
  // The outer exception tells only that the evaluation failed; the reason is in the inner one.
  EXPECT_EQ(Settled(Users().EvaluateConnectAsync({GoogleIdToken}, {}))->Error()->Inner()->Message(),
            "Evaluate Connect for Google sign-in is not supported.");
  // None of the refusals above may have touched the session of the device.
  EXPECT_TRUE(Contexts().IsLoggedIn(Device, true));

  EXPECT_EQ(Outcome(Users().ConnectAsync(free, {})), "done");
  // The user is the same as before, but the session now belongs to the connected credential.
  const auto info = Settled(Users().GetUserInfoAsync({}))->Value();
  EXPECT_EQ(info.userId, user);
  EXPECT_EQ(info.credentialType, "facebook");
}

TEST_F(UserServiceTest, ADeletedAccountLeavesNothingToLogInWith) {
  const std::string user = LogIn();
  EXPECT_EQ(Outcome(Users().DeleteAccountAsync(Social(), {})), "NotSupportedException");
  backend->Fail("DELETE", {.status = 400});
  // A refused deletion must leave the session in place, because the second attempt below needs it.
  EXPECT_EQ(Outcome(Users().DeleteAccountAsync(Device, {})), "ApiResponseException");
  EXPECT_FALSE(services->Resolve<InstallationTokenProvider>()->GetInstallationToken());
  EXPECT_EQ(Outcome(Users().DeleteAccountAsync(Device, {})), "done");
  EXPECT_FALSE(Files::Exists(SessionFile()));
  // The same device gets a new user, which shows that the old account can't be reached by its
  // device any more.
  EXPECT_NE(LogIn(), user);
}

TEST_F(UserServiceTest, AStoredInstallationTokenTakesThePlaceOfTheDeviceWhereTheKindSaysSo) {
  auto& tokens = *services->Resolve<InstallationTokenProvider>();
  // An empty stored token counts as none: InstallationToken then registers anew and
  // InstallationTokenOrDeviceId falls back to the device. The last two kinds ignore a stored
  // token.
  for (auto [kind, stored, path] : {std::tuple{InstallationToken, "", "v1/registration"},
                                    {InstallationToken, "old", "v1/registration/refresh"},
                                    {InstallationTokenOrDeviceId, "", "registration/android"},
                                    {InstallationTokenOrDeviceId, "old", "v1/registration/refresh"},
                                    {StandaloneUserAuthenticator, "old", "registration/android"},
                                    {ExternalToken, "old", "external-token"}}) {
    tokens.StoreInstallationToken(stored);
    backend->Fail(path,
                  {.status = 200, .body = Json("{'firstRegistration': true, 'installationToken': 'new'}")});
    const auto result = Settled(services->Resolve<RegistrationFacade>()->RegisterAsync({kind}, {}))->Value();
    // Compares the end of the request, since "v1/registration" is also contained in
    // "v1/registration/refresh".
    EXPECT_TRUE(backend.Heard().back().request.ends_with(path)) << path;
    // The answer claims a first registration each time, but for an external token that isn't
    // passed on.
    EXPECT_EQ(result.IsFirstRegistration, kind != ExternalToken);
    EXPECT_EQ(tokens.GetInstallationToken(), "new");
  }
}

TEST_F(UserServiceTest, ALoginKindThatIsNamedTwiceStopsTheBuild) {
  modules.logins.push_back({AppleIdToken, "again"});
  // Restart has already let go of the old container when this throws, so no service can be used
  // afterwards in this test.
  EXPECT_ANY_THROW(Restart());
}

}  // namespace
