#include "social/facebook/HttpSocialKit.h"

#include "backend/IZkvEnvironment.h"
#include "backend/SecureStorage.h"
#include "engine/Time.h"
#include "engine/Web.h"
#include "framework/CoroutineExecutor.h"
#include "framework/GeneralFunctions.h"
#include "framework/Json.h"
#include "framework/UriUtil.h"
#include "social/facebook/SocialLoginDialog.h"

namespace {

constexpr const char* TokenKey = "SocialAccessToken";
constexpr float TimeLimit = 10;  // seconds; the player waits behind the curtain

std::optional<AccessToken> ReadToken(std::string_view text) {
  const JsonValue login = JsonValue::Parse(text);
  AccessToken token{login["accessToken"].Text(), login["id"].Text()};
  if (token.TokenString.empty() || token.UserId.empty()) return std::nullopt;
  return token;
}

}  // namespace

// ---- The account

void HttpSocialKit::Init(const FacebookInititalizationInfo&, Callback<bool> hide, Callback<> onComplete) {
  onHide = std::move(hide);
  _executor->Invoke(*this, [this, onComplete] {
    try {
      if (auto storage = ServiceLocator::Find<ISecureStorage>())
        token = ReadToken(storage->Get(TokenKey).value_or(""));
    } catch (const std::exception& e) {
      LogWarning("the stored social login can't be read: {}", e.what());
    }
    initialized = true;
    onComplete();
  });
}

void HttpSocialKit::SetToken(std::optional<AccessToken> given) {
  token = std::move(given);
  const auto storage = ServiceLocator::Find<ISecureStorage>();
  if (!storage || !storesToken) return;
  if (!token) return storage->Remove(TokenKey);
  storage->Set(TokenKey,
               JsonValue::Object({{"id", token->UserId}, {"accessToken", token->TokenString}}).Write());
}

void HttpSocialKit::LogInWithReadPermissions(const std::vector<std::string>&, Answer answer) {
  Send("GET", "people", {}, {*this, [this, answer](const SocialResult& people) { Choose(people, answer); }});
}

void HttpSocialKit::Choose(const SocialResult& people, Answer answer) {
  const JsonValue reply = JsonValue::Parse(people.rawText);
  std::vector<FUserData> choice;
  for (auto& person : reply["data"].Items()) choice.push_back(FUserData::Read(person));
  if (choice.empty()) return answer({.error = people.error.empty() ? "nobody to log in as" : people.error});
  onHide(false);
  SocialLoginDialog::Ask(choice, {*this, [this, answer](const std::string& id) {
                                    onHide(true);
                                    if (id.empty()) return answer({.cancelled = true});
                                    LogInAs(id, answer);
                                  }});
}

void HttpSocialKit::LogInAs(const std::string& id, Answer answer) {
  Send("POST", "login", JsonValue::Object({{"id", id}}).Write(),
       {*this, [this, answer](const SocialResult& login) {
          SetToken(ReadToken(login.rawText));
          answer({.error = token || !login.error.empty() ? login.error : "no token"});
        }});
}

// ---- The graph

void HttpSocialKit::Api(const std::string& path, GraphMethod method, Answer answer) {
  if (method == GraphMethod::DELETE)
    return Send("DELETE", "requests/" + UriUtil::Encode(path), {}, std::move(answer));
  const std::string_view node = std::string_view(path).substr(0, path.find('?'));
  if (node == "/me") return Send("GET", "me", {}, std::move(answer));
  if (node == "/me/apprequests") return Send("GET", "requests", {}, std::move(answer));
  _executor->Invoke(*this, [answer, path] { answer({.error = "this network has no " + path}); });
}

void HttpSocialKit::SendAppRequest(const AppRequest& request, Answer answer) {
  const JsonValue body =
      JsonValue::Object({{"action_type", request.action == AppRequestAction::SEND ? "send" : "askfor"},
                         {"object", request.objectId},
                         {"day", GeneralFunctions::TimeStampToDays()},
                         {"to", JsonValue::Array({request.to.begin(), request.to.end()})}});
  Send("POST", "requests", body.Write(), std::move(answer));
}

// ---- The wire

void HttpSocialKit::Send(std::string method, std::string route, std::string body, Answer answer) {
  _executor->Run(Exchange({std::move(method), std::move(route), std::move(body), std::move(answer)}));
}

Routine HttpSocialKit::Exchange(Question question) {
  const auto& [method, route, body, answer] = question;
  const auto environment = ServiceLocator::Resolve<IZkvEnvironment>();
  if (environment->CurrentEnvironmentType() == ZkvEnvironmentType::None) {
    co_await NextFrame();
    answer({.error = "this run has no server"});
    co_return;
  }
  auto present = [this] { return token.value_or(AccessToken()).TokenString; };
  const std::string sentWith = present();
  WebRequest::Options options{.method = method, .body = body, .followRedirects = false};
  if (!sentWith.empty()) options.headers["sessionToken"] = sentWith;
  if (!body.empty()) options.headers["Content-Type"] = "application/json";
  const auto request = WebRequest::Send(environment->BaseUrl() + "/social/" + route, std::move(options));
  co_await Until(
      [request, end = Time::Real() + TimeLimit] { return request->IsDone() || Time::Real() > end; });

  if (!request->IsDone()) {
    request->Cancel();
    answer({.error = fmt::format("{} {}: no answer", method, route)});
  } else if (present() != sentWith) {
    answer({.error = "the account has changed"});
  } else if (request->Failed()) {
    if (request->status == 401) SetToken({});
    answer({.error = fmt::format("{} {}: {} {}", method, route, request->status, request->error)});
  } else {
    answer({.rawText = request->text});
  }
}
