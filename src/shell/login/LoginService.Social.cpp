// Logins with somebody else's token, the analytics' id, and the player's name.
#include "shell/login/LoginService.h"
#include "analytics/DeltaDNAManager.h"
#include "framework/HybridDebug.h"
#include "userservice/UserServiceFacade.h"

namespace {

constexpr int NameTimeLimit = 200000;  // milliseconds

// Not kept: the request helper holds the login, and two that hold each other never end.
std::shared_ptr<IHttpUtils> HttpUtils() { return ServiceLocator::Resolve<IHttpUtils>(); }

void Report(const std::string& stage, bool passed, const std::string& message = {}) {
  DeltaDNAManager::EventLoginFlow("Authenticate." + stage, passed, message);
}

}  // namespace

IPromise<> LoginService::SocialLogin(Authenticator authenticator, CancellationToken limit) {
  co_await _userService->LoginAsync(std::move(authenticator), limit);
}

IPromise<> LoginService::LoginFacebook(std::string accessToken) {
  constexpr const char* Stage = "LoginFacebook.AuthenticateAction";
  HybridDebug::AddHistory("Connect Facebook user ");
  Report(Stage, true);
  try {
    co_await TakeTurn(&LoginService::SocialLogin,
                      Credential(Authenticator::Kind::FacebookAccessToken, accessToken));
  } catch (const std::exception& e) {
    Report(Stage, false, e.what());
    throw;
  }
}

IPromise<> LoginService::LoginApple(std::string identityToken) {
  HybridDebug::AddHistory("Connect apple user ");
  try {
    co_await TakeTurn(&LoginService::SocialLogin,
                      Credential(Authenticator::Kind::AppleIdToken, identityToken));
  } catch (...) {
    Report("LoginApple", false);
    throw;
  }
  Report("LoginApple", true);
}

IPromise<> LoginService::ConnectExternalUserId(std::string externalUserId) {
  constexpr const char* Stage = "ConnectExternalUserId.AuthenticateAction";
  HybridDebug::AddHistory("Connect external user id " + externalUserId);
  try {
    co_await _userService->ConnectExternalUserAsync(externalUserId, CancellationToken::After(TimeLimit));
    Report(Stage, true);
  } catch (const std::exception& e) {
    Report(Stage, false, e.what());
    if (std::string_view(e.what()).find("Merge disabled") == std::string_view::npos) throw;
    HybridDebug::Log(DebugLogType::Log,
                     "Connecting external ID failed because merge is disabled. This is OK. {}", e.what());
  }
}

std::string LoginService::UserNameUrl() {
  return _environment->BaseUrl() + "/" + _configuration->_updateUserNameUrl;
}

IPromise<std::string> LoginService::GetUserName() {
  constexpr const char* Unknown = "Error message unavailable";
  ZkvApiResult result;
  try {
    result = co_await HttpUtils()->SendRequest({.Url = UserNameUrl()}, true, NameTimeLimit);
  } catch (...) {
    Report("GetUserName", false, Unknown);
    throw;
  }
  const JsonValue profile = JsonValue::Parse(result.Data);
  const bool passed = result.IsOk() && profile.IsObject();
  Report("GetUserName.httpUtils.SendRequest", passed, passed ? "" : Unknown);
  if (!passed) throw Exception(result.Data);
  co_return profile["displayName"].Text();
}

IPromise<> LoginService::UpdateUserName(std::string name) {
  HybridDebug::AddHistory("SendUserName " + name);
  const JsonValue body =
      JsonValue::Object({{"source", "client"}, {"entity", JsonValue::Object({{"displayName", name}})}});
  ZkvApiResult result;
  try {
    result = co_await HttpUtils()->SendRequest(
        {.Url = UserNameUrl(), .Method = "PUT", .bodyData = body.Write()}, true, NameTimeLimit);
  } catch (const std::exception& e) {
    Report("UpdateUserName", false, e.what());
    throw;
  }
  HybridDebug::AddHistory("SendUserName response " + result.Data);
  const bool passed = result.IsOk() || result.ResponseCode == 204;
  Report("UpdateUserName.httpUtils.SendRequest", passed, passed ? "" : std::to_string(result.ResponseCode));
  if (!passed) throw Exception(result.Data);
}
