#include "backend/transport/HttpService.h"

#include "framework/Async.h"

IPromise<std::shared_ptr<HttpContentResponse>> HttpService::SendRequestAsync(HttpRequest request,
                                                                             CancellationToken token) {
  if (disposed) throw ObjectDisposedException();
  token.ThrowIfCancellationRequested();
  co_return co_await SendRequestInternalAsync(std::move(request), std::move(token));
}

IPromise<HttpResponseWithStringContent> HttpService::GetStringResponseAsync(HttpRequest request,
                                                                            CancellationToken token) {
  const auto response = co_await SendRequestAsync(std::move(request), token);
  std::optional<std::string> content;
  try {
    content = co_await response->ReadContentAsStringAsync();
  } catch (const ResponseContentReadException& e) {
    response->Dispose();
    token.ThrowIfCancellationRequested();
    throw NoResponseException("Failed to get response content.", e);
  }
  response->Dispose();
  co_return HttpResponseWithStringContent{*response, std::move(content).value_or("")};
}

BufferedContentResponse::BufferedContentResponse(HttpResponse head, std::optional<std::string> body,
                                                 ExceptionPtr failure)
    : body(std::move(body)), failure(std::move(failure)) {
  static_cast<HttpResponse&>(*this) = std::move(head);
}

IPromise<std::string> BufferedContentResponse::ReadContentAsStringInternalAsync() {
  if (failure) failure.Throw();
  co_return std::move(*body);
}
