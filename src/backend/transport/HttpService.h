// Base of every transport, and of a test's twin: whoever derives only sends.
#pragma once

#include "backend/IHttpService.h"

class HttpService : public IHttpService {
 public:
  IPromise<HttpResponseWithStringContent> GetStringResponseAsync(HttpRequest request,
                                                                 CancellationToken token) override;
  IPromise<std::shared_ptr<HttpContentResponse>> SendRequestAsync(HttpRequest request,
                                                                  CancellationToken token) override;
  void Dispose() override { disposed = true; }

 protected:
  virtual IPromise<std::shared_ptr<HttpContentResponse>> SendRequestInternalAsync(
      HttpRequest request, CancellationToken token) = 0;

 private:
  std::atomic<bool> disposed = false;
};

// A response whose body has arrived, or has failed to: that is told to whoever reads it.
class BufferedContentResponse final : public HttpContentResponse {
 public:
  BufferedContentResponse(HttpResponse head, std::optional<std::string> body, ExceptionPtr failure = {});
  bool HasContent() const override { return body || failure; }

 private:
  IPromise<std::string> ReadContentAsStringInternalAsync() override;
  void Release() override { body.reset(); }

  std::optional<std::string> body;
  ExceptionPtr failure;
};
