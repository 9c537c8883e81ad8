// The two calls that give a session: for a login token of a registration, and for a refresh token. Neither
// needs one. Each token's lifetime comes in a header of the answer.
#pragma once

#include "userservice/ClientInfo.h"
#include "userservice/calls/UserServiceApi.h"
#include "userservice/session/Token.h"

struct LoginResponse {
  Token SessionToken, RefreshToken;
};

class LoginServiceApi final : public UserServiceApi {
 public:
  LoginServiceApi(std::string baseUrl, std::shared_ptr<IHttpService> plain,
                  std::shared_ptr<IDtoFormatter> formatter, ClientInfo clientInfo)
      : UserServiceApi(std::move(baseUrl), plain, plain, std::move(formatter)),
        _clientInfo(std::move(clientInfo)) {}

  IPromise<LoginResponse> LoginAsync(std::string loginToken, std::string clientType, CancellationToken token);
  IPromise<LoginResponse> RefreshAsync(std::string refreshToken, std::string clientType,
                                       CancellationToken token);

 private:
  ApiCall CallOf(const Endpoint& endpoint, const char* tokenKey, const std::string& token,
                 const std::string& clientType) const;
  LoginResponse SessionOf(const HttpResponseWithStringContent& response) const;

  ClientInfo _clientInfo;
};
