#include "backend/transport/HttpServiceBuilder.h"

#include "platform/System.h"

std::shared_ptr<IHttpService> HttpServiceBuilder::Build() const {
  auto service = BuildInternal();
  for (auto& [order, decorate] : _decorators) service = decorate(service);
  return service;
}

std::unique_ptr<HttpServiceBuilder> EngineHttpServiceBuilderFactory::NewBuilder(ISystem& system) {
  constexpr int LastLevelWithoutPlugin = 19;
  if (system.SdkLevel() > LastLevelWithoutPlugin)
    return std::make_unique<PluginHttpServiceBuilder>(system.HttpPlugin());
  return std::make_unique<NetHttpServiceBuilder>();
}
