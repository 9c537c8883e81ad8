/*
 * Posts one group of events and blocks the calling thread until the answer, an error or a stop.
 * SendAsync builds the request and picks the service; Post turns the asynchronous answer into a
 * wait. Whatever goes wrong once the sending has begun comes back in the result, while an error in
 * building the body leaves as an exception.
 */
#include "eventstream/sending/HttpEventSender.h"

#include <condition_variable>

#include "backend/IHttpService.h"

namespace eventstream {

namespace {

// The answer comes by the main thread, which at the exit waits for this one: so a stop ends the wait by
// itself.
HttpResponseWithStringContent Post(IHttpService& service, HttpRequest request, const std::stop_token& stop) {
  struct Waiting : Tracked {
    std::mutex lock;
    std::condition_variable_any changed;
    bool settled = false;
  };
  // Shared with the callback, which may still come after a stop has ended Post and its stack
  // frame.
  const auto waiting = std::make_shared<Waiting>();
  const auto token = CancellationToken::New();
  const auto answer = service.GetStringResponseAsync(std::move(request), token);
  answer->WhenSettled(*waiting, [waiting] {
    std::lock_guard guard(waiting->lock);
    waiting->settled = true;
    waiting->changed.notify_one();
  });
  std::unique_lock guard(waiting->lock);
  // The wait returns the predicate's value, so false means that the stop came before the answer.
  // If both are there, the answer wins.
  if (!waiting->changed.wait(guard, stop, [&] { return waiting->settled; })) {
    // The callback takes this lock, so it must be free in case Cancel settles the answer at once.
    guard.unlock();
    token.Cancel();
    throw OperationCanceledException();
  }
  // Caught in SendAsync, where it becomes the result's Exception.
  if (auto error = answer->Error()) error.Throw();
  return answer->Value();
}

}  // namespace

ZkvEventSenderResult HttpEventSender::SendAsync(std::span<const Event> events, const std::string& requestId,
                                                bool isAuthorized, std::stop_token stop) {
  if (events.empty()) throw ArgumentException("events", "Events cannot be an empty collection.");
  HttpContentDto body = _contentCreator->CreateContent(events);
  // The URL here and the service below are chosen by the same flag and must stay a pair.
  HttpRequest request(HttpMethod::Post, isAuthorized ? _httpSettings.AuthUrl : _httpSettings.Url);
  request.Content = RequestContent{std::move(body.Content), body.ContentType, "utf-8"};
  if (!body.ContentEncoding.empty()) request.SetHeader("Content-Encoding", body.ContentEncoding);
  request.SetHeader("request_id", requestId);

  const auto& service = isAuthorized ? _authHttpService : _httpService;
  try {
    _logAction("HttpEventSender.SendAsync sending batch {}", requestId);
    // Inside the try, so a missing service counts as a failed delivery.
    if (!service) throw ArgumentNullException(isAuthorized ? "authHttpService" : "httpService");
    auto response = Post(*service, std::move(request), stop);
    _logAction("HttpEventSender.SendAsync got response for {} status code = {}", requestId,
               response.StatusCode);
    // Success comes first because initializers run in order: the status is read before the
    // response is moved. A 204 gives Success with its response; a 500 gives no Success, but still
    // a response and no Exception.
    return {.Success = response.IsSuccess(), .Response = std::move(response)};
  } catch (const std::exception& error) {
    _logAction("HttpEventSender.SendAsync exception! Batch = {}, ex = {}", requestId, error.what());
    return {.Exception = ExceptionPtr::Current()};
  }
}

}  // namespace eventstream
