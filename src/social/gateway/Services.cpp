#include "social/gateway/Services.h"

#include "backend/IZkvEnvironment.h"
#include "framework/ServiceContainer.h"
#include "social/gateway/HttpHostedKit.h"

void RegisterGatewayServices(ContainerBuilder& builder) {
  builder
      .RegisterFactory([](Container& c) {
        return std::make_shared<HttpHostedKit>([environment = c.Resolve<IZkvEnvironment>()] {
          const bool offline = environment->CurrentEnvironmentType() == ZkvEnvironmentType::None;
          return offline ? "" : environment->BaseUrl();
        });
      })
      .As<IHostedKit>()
      .SingleInstance();
}
