#include "analytics/stream/StreamLink.h"

#include "backend/ILoginService.h"
#include "engine/Engine.h"
#include "framework/ServiceLocator.h"

// The loop has one post under way at a time, and wants its answer as a text.
class StreamLink::Relay final : public IHttpService {
 public:
  Relay(std::shared_ptr<StreamLink> link, bool authorized) : link(std::move(link)), authorized(authorized) {}

  IPromise<HttpResponseWithStringContent> GetStringResponseAsync(HttpRequest request,
                                                                 CancellationToken token) override {
    auto answer = NewPromise<HttpResponseWithStringContent>();
    std::lock_guard guard(link->lock);
    link->waiting = Post{std::move(request), std::move(token), authorized, answer};
    return answer;
  }
  IPromise<std::shared_ptr<HttpContentResponse>> SendRequestAsync(HttpRequest, CancellationToken) override {
    throw InvalidOperationException("the stream's answers are texts");
  }
  void Dispose() override {}

 private:
  const std::shared_ptr<StreamLink> link;
  const bool authorized;
};

std::shared_ptr<IHttpService> StreamLink::Http(bool authorized) {
  return std::make_shared<Relay>(shared_from_this(), authorized);
}

std::string StreamLink::UserId() {
  if (!Engine::Get().OnMainThread()) {
    std::lock_guard guard(lock);
    return sendingFor = userId;
  }
  const auto login = _login.Get();
  std::string current = login && login->IsAuthenticated() ? login->UserId() : std::string();
  std::lock_guard guard(lock);
  return userId = std::move(current);
}

void StreamLink::Frame() {
  const std::string current = UserId();
  std::unique_lock guard(lock);
  auto post = std::exchange(waiting, std::nullopt);
  const bool sameUser = sendingFor == current;
  guard.unlock();
  if (post) Begin(std::move(*post), sameUser);
}

void StreamLink::Begin(Post post, bool sameUser) {
  const auto answer = post.answer;
  IPromise<HttpResponseWithStringContent> call;
  try {
    if (post.authorized && !sameUser)
      throw OperationCanceledException("these are the events of another player");
    const std::shared_ptr<IHttpService> service = post.authorized
                                                      ? ServiceLocator::Resolve<IAuthorizedHttpService>()
                                                      : ServiceLocator::Resolve<IHttpService>();
    if (!service) throw OperationCanceledException();
    call = service->GetStringResponseAsync(std::move(post.request), post.token);
  } catch (...) {
    return answer->Fail(ExceptionPtr::Current());
  }
  call->Then(*this, [answer](const HttpResponseWithStringContent& response) { answer->Resolve(response); })
      ->Catch(*this, [answer](const ExceptionPtr& error) { answer->Fail(error); });
}
