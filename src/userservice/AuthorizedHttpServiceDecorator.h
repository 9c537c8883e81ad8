// Puts the session token and the device's mark into each request; after a 401 it renews the token and sends
// once more. A request never goes out with the token of a later login than the one it was made under. Any
// thread may ask.
#pragma once

#include "backend/HttpServiceDecorator.h"
#include "userservice/AuthorizationFacade.h"

class AuthorizedHttpServiceDecorator final : public HttpServiceDecorator<AuthorizedHttpServiceDecorator> {
 public:
  AuthorizedHttpServiceDecorator(std::shared_ptr<IHttpService> httpService,
                                 std::shared_ptr<AuthorizationFacade> authorization)
      : HttpServiceDecorator(std::move(httpService)), _authorization(std::move(authorization)) {}

  template <class R>
  IPromise<R> Send(HttpCall<R> call, HttpRequest request, CancellationToken token) {
    const int login = _authorization->LoginNumber();
    co_await OnMainThread();
    request.SetHeader(DeviceHeader, DeviceMark());
    const std::string first = co_await TokenOf(login, {}, token);
    R response = co_await PassOn(call, request.SetHeader(SessionTokenHeader, first), token);
    if (HeadOf(response).StatusCode != 401) co_return response;
    const std::string second = co_await TokenOf(login, first, token);
    const bool repeated = HeadOf(response).Repeated;
    response = co_await PassOn(call, request.SetHeader(SessionTokenHeader, second), token);
    HeadOf(response).Repeated |= repeated;
    co_return response;
  }

 private:
  static std::string DeviceMark();  // made once
  IPromise<std::string> TokenOf(int login, std::string refused, CancellationToken token);

  std::shared_ptr<AuthorizationFacade> _authorization;
};
