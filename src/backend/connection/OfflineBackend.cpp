#include "backend/connection/OfflineBackend.h"

#include "backend/AuthenticatedServiceInitializer.h"
#include "backend/IDtoFormatter.h"
#include "backend/IHttpService.h"
#include "backend/IHttpUtils.h"
#include "backend/IZkvEnvironment.h"
#include "backend/Masking.h"
#include "framework/ServiceContainer.h"

namespace {

template <class T>
IPromise<T> Unanswered(const std::string& url) {
  return Promise<T>::Failed(NoResponseException("there is no backend to ask for " + Masking::Url(url)));
}

class OfflineFeedback final : public ILoginFeedback {
 public:
  ::LoginProcessFeedback LoginProcessFeedback() const override { return ::LoginProcessFeedback::OfflineMode; }
  bool InUse() const override { return false; }  // there is nothing to log in to
};

class OfflineHttp final : public IAuthorizedHttpService, public IHttpUtils {
 public:
  IPromise<HttpResponseWithStringContent> GetStringResponseAsync(HttpRequest request,
                                                                 CancellationToken) override {
    return Unanswered<HttpResponseWithStringContent>(request.Url);
  }
  IPromise<std::shared_ptr<HttpContentResponse>> SendRequestAsync(HttpRequest request,
                                                                  CancellationToken) override {
    return Unanswered<std::shared_ptr<HttpContentResponse>>(request.Url);
  }
  void Dispose() override {}
  IPromise<ZkvApiResult> SendRequest(ZkvApiRequest apiRequest, bool, int) override {
    return Unanswered<ZkvApiResult>(apiRequest.Url);
  }
};

class OfflineEnvironment final : public IZkvEnvironment {
 public:
  ZkvEnvironmentType CurrentEnvironmentType() override { return ZkvEnvironmentType::None; }
  void SetCurrentEnvironmentType(ZkvEnvironmentType) override {}
  std::string BaseUrl() override { return "http://offline.invalid"; }  // clients refuse an empty one
};

}  // namespace

IPromise<> OfflineLoginService::Authenticate() {
  OnLoginFailed.Dispatch(*this);
  return Refused<void>();
}

void RegisterOfflineBackend(ContainerBuilder& builder) {
  builder.StandIn<OfflineLoginService>().As<ILoginService>();
  builder.StandIn<OfflineFeedback>().As<ILoginFeedback>();
  builder.StandIn<OfflineHttp>().As<IHttpService>().As<IAuthorizedHttpService>().As<IHttpUtils>();
  builder.StandIn<OfflineEnvironment>().As<IZkvEnvironment>();
  builder.Register<AuthenticatedServiceInitializer>().As<IAuthenticatedServiceInitializer>().SingleInstance();
  builder.Register<JsonDtoFormatter>().As<IDtoFormatter>().SingleInstance();
}
