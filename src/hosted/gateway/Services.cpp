#include "hosted/gateway/Services.h"

#include "backend/IZkvEnvironment.h"
#include "framework/ServiceLocator.h"
#include "hosted/gateway/HttpHostedKit.h"
#include "userservice/DeviceGuidProvider.h"

namespace {

std::string BaseUrl() {
  const auto environment = ServiceLocator::Resolve<IZkvEnvironment>();
  return environment->CurrentEnvironmentType() == ZkvEnvironmentType::None ? "" : environment->BaseUrl();
}

// The key of the device's account at the maker's backend: so a person has one id and one name in both.
std::string DeviceKey() { return ServiceLocator::Resolve<DeviceGuidProvider>()->GetDeviceGuid(); }

}  // namespace

void RegisterGatewayServices(ContainerBuilder& builder) {
  builder
      .RegisterFactory([](Container&) {
        return std::make_shared<HttpHostedKit>(HttpHostedKit::Setup{BaseUrl, DeviceKey});
      })
      .As<IHostedKit>()
      .SingleInstance();
}
