#include "userservice/Services.h"

#include "backend/IZkvEnvironment.h"
#include "framework/ServiceContainer.h"
#include "platform/AppTracking.h"
#include "platform/System.h"
#include "userservice/AuthorizedHttpServiceDecorator.h"
#include "userservice/UserServiceFacade.h"

namespace {

std::shared_ptr<LoginServiceApi> MakeLoginApi(Container& c) {
  return std::make_shared<LoginServiceApi>(c.Resolve<IZkvEnvironment>()->BaseUrl(), c.Resolve<IHttpService>(),
                                           c.Resolve<IDtoFormatter>(), *c.Resolve<ClientInfo>());
}

std::shared_ptr<UserServiceApi> MakeApi(Container& c) {
  return std::make_shared<UserServiceApi>(c.Resolve<IZkvEnvironment>()->BaseUrl(),
                                          c.Resolve<AuthorizedHttpServiceDecorator>(),
                                          c.Resolve<IHttpService>(), c.Resolve<IDtoFormatter>());
}

template <class... T>
void RegisterSingles(ContainerBuilder& builder) {
  (builder.Register<T>().SingleInstance(), ...);
}

}  // namespace

void RegisterUserService(ContainerBuilder& builder, UserServiceModules modules) {
  const auto makeDevice = [platform = modules.platform](Container& c) {
    return std::make_shared<AuthenticationContextProvider>(
        platform, c.Resolve<ISystem>(), c.Resolve<IAppTracking>(), c.Resolve<DeviceGuidProvider>(),
        c.Resolve<ILogger>());
  };
  const auto makeRegistration = [logins = modules.logins](Container& c) {
    auto facade = std::make_shared<RegistrationFacade>();
    for (const LoginKind& login : logins) c.Resolve<Strategies>()->PlugIn(login, *facade);
    return facade;
  };
  builder.RegisterInstance(std::make_shared<ClientInfo>(std::move(modules.client)));
  builder.RegisterInstance(std::make_shared<InstallationTrackingObserver>(std::move(modules.observer)));
  builder.RegisterFactory(MakeLoginApi).SingleInstance();
  builder.RegisterFactory(MakeApi).SingleInstance();
  builder.RegisterFactory(makeDevice).SingleInstance();
  builder.RegisterFactory(makeRegistration).SingleInstance().AutoActivate();
  RegisterSingles<AuthorizationContextProvider, RefreshLastSessionStrategy, AuthorizationFacade,
                  AuthorizedHttpServiceDecorator, DeviceGuidProvider, InstallationTokenProvider, Strategies,
                  LoginTracking, LoginFlow, UserServiceFacade>(builder);
}
