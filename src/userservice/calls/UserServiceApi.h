// The client of all the user service's REST calls. It reads an Endpoint's row and takes from the values it is
// given those that the row names; one that is missing is sent as null.
//   auto answer = co_await api->Ask<RegistrationResponse>(ApiCall::With(QyxApi::Register, token), limit);
#pragma once

#include "framework/Async.h"
#include "userservice/calls/Endpoints.h"

struct RegistrationResponse {
  std::string loginToken;  // a login exchanges it for a session
  bool firstRegistration = false;
  std::optional<std::string> installationToken;
  void Bind(Fields& f) {
    f("loginToken", loginToken)("firstRegistration", firstRegistration);
    f("installationToken", installationToken);
  }
};

enum class ConnectType { Merge, Link };

struct ConnectEvaluationResponse {
  bool connectAvailable = false;
  ConnectType connectType = ConnectType::Merge;
  void Bind(Fields& f) { f("connectAvailable", connectAvailable)("connectType", connectType); }
};

struct UserInfoResponse {
  std::string userId, sessionId, credentialType, credentialValue;
  std::vector<std::string> activeCredentialTypes;
  void Bind(Fields& f) {
    f("userId", userId)("sessionId", sessionId)("credentialType", credentialType);
    f("credentialValue", credentialValue)("activeCredentialTypes", activeCredentialTypes);
  }
};

inline JsonValue TextOrNull(const std::optional<std::string>& text) {
  return text ? JsonValue(*text) : JsonValue();
}

struct ApiCall {
  // For a call that carries one credential and nothing else.
  static ApiCall With(const Endpoint& endpoint, const std::optional<std::string>& credential,
                      std::string applicationName = {}) {
    return {&endpoint, JsonValue::Object({{endpoint.keys, TextOrNull(credential)}}),
            std::move(applicationName)};
  }

  const Endpoint* endpoint = nullptr;
  JsonValue values;
  std::string applicationName;
};

class UserServiceApi : public ApiServiceBase {
 public:
  UserServiceApi(std::string baseUrl, std::shared_ptr<IHttpService> authorized,
                 std::shared_ptr<IHttpService> plain, std::shared_ptr<IDtoFormatter> formatter)
      : ApiServiceBase(std::move(baseUrl), std::move(authorized), std::move(formatter)),
        _unauthorizedHttpService(std::move(plain)) {}

  // Any status of 200 to 299 will do.
  IPromise<HttpResponseWithStringContent> Send(ApiCall call, CancellationToken token);
  // Only 200 with a body will do.
  template <class T>
  IPromise<T> Ask(ApiCall call, CancellationToken token) {
    co_return Parse<T>(co_await Send(std::move(call), std::move(token)));
  }

 protected:
  template <class T>
  T Parse(const HttpResponseWithStringContent& response) const {
    auto body = ParseStringResponse<T>(response);
    if (!body)
      throw InvalidApiResponseException(response, "Failed to parse result.", Exception("it is null"));
    return *std::move(body);
  }

 private:
  HttpRequest CreateRequest(const ApiCall& call) const;
  void ValidateResponse(const HttpResponseWithStringContent& response, const Endpoint& endpoint) const;

  std::shared_ptr<IHttpService> _unauthorizedHttpService;
};
