#include "framework/ServiceLocator.h"

ContainerBuilder& ServiceLocatorProviderProvider::Builder() {
  if (!_inititalized) {
    Configure();
    _inititalized = true;
  }
  return _builder;
}

std::shared_ptr<Container> ServiceLocatorProviderProvider::Build() { return Builder().Build(); }

void ServiceLocator::SetServiceLocatorProvider(IServiceLocatorProvider& provider) {
  state.container = provider.Build();
  provider.PostBuildProcess();
}
