// The one road to the backend. What the container gives repeats calls that get no answer (3 times) or one of
// 500 to 599 (3 times), and logs each. Every status is a response; no answer fails with NoResponseException.
// Any thread may ask; the promise settles on the main thread (at once for a call that can't even begin).
//   const auto response = co_await _httpService->GetStringResponseAsync({HttpMethod::Get, url}, limit);
#pragma once

#include "backend/Cancellation.h"
#include "backend/HttpResponse.h"

class IHttpService : public Tracked {
 public:
  virtual IPromise<HttpResponseWithStringContent> GetStringResponseAsync(HttpRequest request,
                                                                         CancellationToken token) = 0;
  virtual IPromise<std::shared_ptr<HttpContentResponse>> SendRequestAsync(HttpRequest request,
                                                                          CancellationToken token) = 0;
  virtual void Dispose() = 0;  // every later call fails
};

// The same road with the player's session, which it renews when needed. A request belongs to the login under
// which it was made: when another player has logged in meanwhile, it fails.
class IAuthorizedHttpService : public IHttpService {};
