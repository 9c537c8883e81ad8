/*
 * Exchanges a login token or a refresh token for a session. CallOf checks the input and gathers
 * the values, Send of the base class posts them, and SessionOf takes both tokens from the body and
 * their lifetimes from the headers. The two calls differ only in the endpoint and the token's key.
 */
#include "userservice/calls/LoginServiceApi.h"

#include "backend/TimeZoneFormatter.h"
#include "engine/Time.h"
#include "framework/StringExtensions.h"

namespace {

struct ResponseBody {
  std::string sessionToken, refreshToken;
  void Bind(Fields& f) { f("sessionToken", sessionToken)("refreshToken", refreshToken); }
};

// The header holds a lifetime in seconds, which is added to the UTC clock in milliseconds: at
// 1,000,000 a value of "3600" gives 4,600,000. A header that is absent or not a number means
// Never.
UtcTime GetTokenExpirationTime(std::string_view headerName, const HttpResponse& response) {
  const auto* header = response.TryGetHeader(headerName);
  double seconds = 0;
  if (!header || !values::ReadNumber(StringExtensions::Trimmed(header->front()), seconds))
    return {UtcTime::Never};
  const double end = double(Calendar::UtcMilliseconds()) + seconds * 1000;
  // A sum below zero becomes 0, and one beyond Never becomes Never.
  return {std::int64_t(std::clamp(end, 0.0, double(UtcTime::Never)))};
}

}  // namespace

IPromise<LoginResponse> LoginServiceApi::LoginAsync(std::string loginToken, std::string clientType,
                                                    CancellationToken token) {
  co_return SessionOf(co_await Send(CallOf(LoginApi::Login, "loginToken", loginToken, clientType), token));
}

IPromise<LoginResponse> LoginServiceApi::RefreshAsync(std::string refreshToken, std::string clientType,
                                                      CancellationToken token) {
  co_return SessionOf(
      co_await Send(CallOf(LoginApi::Refresh, "refreshToken", refreshToken, clientType), token));
}

ApiCall LoginServiceApi::CallOf(const Endpoint& endpoint, const char* tokenKey, const std::string& token,
                                const std::string& clientType) const {
  if (token.empty()) throw ArgumentNullException(tokenKey);
  JsonValue values = JsonValue::Object({{"clientType", clientType},
                                        {"clientVersion", _clientInfo.ClientVersion},
                                        {"clientLanguage", _clientInfo.ClientLanguage()},
                                        {"timeZone", TimeZoneFormatter::GetTimeZone()},
                                        {"platformType", _clientInfo.PlatformType},
                                        {"containerType", _clientInfo.ContainerType},
                                        {"marketType", _clientInfo.MarketType}});
  // Runs before the token is added, so the message names a client field only. One empty field
  // stops the call before anything is sent.
  for (auto& [name, value] : values.Members())
    if (value.Text().empty())
      throw ArgumentException("clientInformation", "Missing required field '" + name + "' in parameters.");
  values.Set(tokenKey, token);
  return {&endpoint, std::move(values)};
}

LoginResponse LoginServiceApi::SessionOf(const HttpResponseWithStringContent& response) const {
  const auto body = Parse<ResponseBody>(response);
  // A successful status is not enough: without both tokens there is no session to keep, so the
  // answer counts as invalid.
  if (body.sessionToken.empty() || body.refreshToken.empty())
    throw InvalidApiResponseException(response, "Failed to parse result.", Exception("it holds no tokens"));
  return {{body.sessionToken, GetTokenExpirationTime("X-SessionToken-Ttl", response)},
          {body.refreshToken, GetTokenExpirationTime("X-RefreshToken-Ttl", response)}};
}
