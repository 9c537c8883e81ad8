// The composition root: every service of the game is registered here, by the function of its subsystem. The launch scene
// installs it; ProvideReady fires once settings and progress are there.
#pragma once

#include "framework/ServiceLocator.h"

class UserDataUpdateNotifier;

class PlokServiceLocatorProvider final : public ServiceLocatorProviderProvider, public Tracked {
 public:
  static PlokServiceLocatorProvider& Get();  // of the running engine
  PlokServiceLocatorProvider();
  ~PlokServiceLocatorProvider() override;

  using ServiceLocatorProviderProvider::Builder;
  void PostBuildProcess() override;

  std::function<void(ContainerBuilder&)> alsoRegister;  // a test's twins, set before the first scene

 protected:
  void Configure() override;

 private:
  std::unique_ptr<UserDataUpdateNotifier> dataNotifier;
};
