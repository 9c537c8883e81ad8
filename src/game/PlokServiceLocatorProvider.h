// The composition root: every service of the game is registered here, by the function of its subsystem. The
// launch scene installs it; ProvideReady fires once settings and progress are there.
#pragma once

#include "framework/ServiceLocator.h"

class UserDataUpdateNotifier;
struct GameOptions;

class PlokServiceLocatorProvider final : public ServiceLocatorProviderProvider, public Tracked {
 public:
  static PlokServiceLocatorProvider& Get();  // of the running engine
  PlokServiceLocatorProvider();
  ~PlokServiceLocatorProvider() override;

  void Choose(const GameOptions& options);  // before it is installed
  void PostBuildProcess() override;

 protected:
  void Configure() override;

 private:
  std::function<void(ContainerBuilder&)> twins;
  std::unique_ptr<UserDataUpdateNotifier> dataNotifier;
};
