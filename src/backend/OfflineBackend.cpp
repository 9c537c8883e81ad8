#include "backend/OfflineBackend.h"

#include "backend/AuthenticatedServiceInitializer.h"
#include "backend/IHttpUtils.h"
#include "backend/IZkvEnvironment.h"
#include "framework/ServiceContainer.h"

namespace {

class OfflineLoginService final : public ILoginService, public ILoginFeedback {
 public:
  bool IsAuthenticated() const override { return false; }
  std::string UserId() const override { return {}; }
  IPromise<> Authenticate() override {
    OnLoginFailed.Dispatch(*this);
    return Promise<>::Failed(InvalidOperationException("there is no backend to log in to"));
  }
  ::LoginProcessFeedback LoginProcessFeedback() const override { return ::LoginProcessFeedback::OfflineMode; }
  bool InUse() const override { return false; }  // there is nothing to log in to
};

class OfflineHttpUtils final : public IHttpUtils {
 public:
  IPromise<ZkvApiResult> SendRequest(ZkvApiRequest apiRequest, bool, int) override {
    return Promise<ZkvApiResult>::Failed(
        InvalidOperationException("there is no backend to ask for " + apiRequest.Url));
  }
};

class OfflineEnvironment final : public IZkvEnvironment {
 public:
  std::string BaseUrl() override { return {}; }
};

}  // namespace

void RegisterOfflineBackend(ContainerBuilder& builder) {
  builder.StandIn<OfflineLoginService>().As<ILoginService>().As<ILoginFeedback>();
  builder.Register<AuthenticatedServiceInitializer>().As<IAuthenticatedServiceInitializer>().SingleInstance();
  builder.StandIn<OfflineHttpUtils>().As<IHttpUtils>();
  builder.StandIn<OfflineEnvironment>().As<IZkvEnvironment>();
}
