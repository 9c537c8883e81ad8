// Writes a line for each transmission and one for its response or error, joined by a number, and without
// their secrets. It lies directly around the transport, so each attempt of a repeated call shows.
#pragma once

#include "backend/HttpServiceDecorator.h"
#include "backend/ILogger.h"
#include "framework/Async.h"

class HttpServiceLoggingDecorator final : public HttpServiceDecorator<HttpServiceLoggingDecorator> {
 public:
  HttpServiceLoggingDecorator(std::shared_ptr<IHttpService> httpService, std::shared_ptr<ILogger> logger)
      : HttpServiceDecorator(std::move(httpService)), _logger(std::move(logger)) {}

  template <class R>
  IPromise<R> Send(HttpCall<R> call, HttpRequest request, CancellationToken token) {
    const int id = _requestCounter++;
    _logger->Log(LogLevel::Debug, Format(id, request));
    try {
      R response = co_await PassOn(call, std::move(request), token);
      _logger->Log(LogLevel::Debug, Format(id, response));
      co_return response;
    } catch (...) {
      _logger->Log(LogLevel::Error, Format(id, ExceptionPtr::Current()));
      throw;
    }
  }

 private:
  static std::string Format(int id, const HttpRequest& request);
  static std::string Format(int id, const HttpResponseWithStringContent& response);
  static std::string Format(int id, const std::shared_ptr<HttpContentResponse>& response);
  static std::string Format(int id, const ExceptionPtr& error);

  std::shared_ptr<ILogger> _logger;
  std::atomic<int> _requestCounter = 0;
};
