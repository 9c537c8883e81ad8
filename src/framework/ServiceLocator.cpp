#include "framework/ServiceLocator.h"

#include "engine/Engine.h"
#include "framework/TaskPool.h"

ContainerBuilder& ServiceLocatorProviderProvider::Builder() {
  if (!_inititalized) {
    Configure();
    _inititalized = true;
  }
  return _builder;
}

std::shared_ptr<Container> ServiceLocatorProviderProvider::Build() { return Builder().Build(); }

void ServiceLocator::SetServiceLocatorProvider(IServiceLocatorProvider& provider) {
  // Services end with the engine they stand on, and what works for them before.
  if (Engine::Running())
    Engine::Get().On(Engine::Phase::SHUTDOWN, "services", [] {
      TaskPool::Stop(std::chrono::seconds(1));
      state = {};
    });
  state.container = provider.Build();
  provider.PostBuildProcess();
}
