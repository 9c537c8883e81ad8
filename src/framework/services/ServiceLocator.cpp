#include "framework/ServiceLocator.h"

#include "engine/Engine.h"
#include "framework/PerGame.h"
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
  // Services end with the engine they stand on: first what works for them, then the state that holds some of
  // them.
  if (Engine::Running())
    Engine::Get().On(Engine::Phase::SHUTDOWN, "services", [] {
      TaskPool::Stop(std::chrono::milliseconds(500));
      PerGame::Renew();
      state = {};
    });
  state.container = provider.Build();
  provider.PostBuildProcess();
}
