// The gate of the start: opens once both data holders have reported, with the server's data or with the
// device's.
#pragma once

#include "data/IDataHolder.h"
#include "framework/CoroutineExecutor.h"
#include "framework/ServiceLocator.h"

class UserDataUpdateNotifier final : public Tracked {
 public:
  enum class DataUpdateType { Setup, Update };

  UserDataUpdateNotifier(std::shared_ptr<IConfigurationDataHolder> config,
                         std::shared_ptr<IUserProgressDataHolder> userProgress)
      : _configurationDataHolder(std::move(config)), _userProgressDataHolder(std::move(userProgress)) {}

  // `provideReady` must live as long as this does; it is dispatched once. Setup: also sets up the holders.
  void Start(EventTrigger<>& provideReady, DataUpdateType type);

 private:
  void ConfigurationUpdated(ClientServerDataState state);
  void UserProgressUpdated(ClientServerDataState state);
  void CheckIfProviderIsReady();
  Routine WaitForAnalytics();

  std::shared_ptr<IConfigurationDataHolder> _configurationDataHolder;
  std::shared_ptr<IUserProgressDataHolder> _userProgressDataHolder;
  LazySLV<ICoroutineExecutor> _coroutineExecutor;
  EventTrigger<>* ProvideReady = nullptr;
  bool _configurationReady = false, _userProgressReady = false, _providerDispatched = false;
};
