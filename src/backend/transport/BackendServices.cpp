#include "backend/BackendServices.h"

#include "backend/PersistentStorage.h"
#include "backend/SecureStorage.h"
#include "backend/transport/HttpServiceBuilder.h"
#include "backend/transport/HttpServiceLoggingDecorator.h"
#include "backend/transport/RetryHttpServiceDecorator.h"
#include "engine/Files.h"
#include "framework/HybridDebug.h"
#include "framework/ServiceContainer.h"
#include "platform/System.h"

namespace {

std::shared_ptr<IHttpService> MakeHttpStack(Container& c) {
  auto stack = EngineHttpServiceBuilderFactory::NewBuilder(*c.Resolve<ISystem>())->Build();
  stack = std::make_shared<HttpServiceLoggingDecorator>(stack, c.Resolve<ILogger>());
  stack = std::make_shared<RetryHttpServiceDecorator>(stack, NoResponseRetryPolicy(3, 100));
  return std::make_shared<RetryHttpServiceDecorator>(stack, ServerErrorsRetryPolicy(3, 500));
}

std::shared_ptr<PersistentStorage> MakeStorage(Container& c) {
  return std::make_shared<PersistentStorage>(Files::DataFolder(), c.Resolve<IDtoFormatter>());
}

}  // namespace

void RegisterBackendAccess(ContainerBuilder& builder) {
  const auto toDebugLog = [](LogLevel, const std::string& line) {
    HybridDebug::Log(DebugLogType::Log, line);
  };
  builder.RegisterInstance(std::make_shared<LoggerDecorator>(toDebugLog)).As<ILogger>();
  builder.StandIn<DesktopSystem>().As<ISystem>();
  builder.RegisterFactory(MakeHttpStack).SingleInstance();
  builder.RegisterFactory(MakeStorage).SingleInstance();
  builder.Register<SharedPreferencesSecureStorage>().As<ISecureStorage>().SingleInstance();
}
