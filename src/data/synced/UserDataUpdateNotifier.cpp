#include "data/synced/UserDataUpdateNotifier.h"

#include "analytics/DeltaDNAManager.h"
#include "framework/HybridDebug.h"

void UserDataUpdateNotifier::Start(EventTrigger<>& provideReady, DataUpdateType type) {
  using T = UserDataUpdateNotifier;
  ProvideReady = &provideReady;
  _configurationReady = _userProgressReady = _providerDispatched = false;
  _configurationDataHolder->OnDataUpdated.OnEvent.Add(*this, &T::ConfigurationUpdated);
  _userProgressDataHolder->OnDataUpdated.OnEvent.Add(*this, &T::UserProgressUpdated);
  if (type != DataUpdateType::Setup) return;
  _configurationDataHolder->Setup();
  _userProgressDataHolder->Setup();
}

void UserDataUpdateNotifier::ConfigurationUpdated(ClientServerDataState state) {
  HybridDebug::Log(DebugLogType::Log, ">>ConfigurationUpdated {}", EnumName(state));
  _configurationReady = true;
  if (state == ClientServerDataState::ServerUpdate) _coroutineExecutor->Run(WaitForAnalytics());
  CheckIfProviderIsReady();
}

// At once when the analytics gateway is there.
Routine UserDataUpdateNotifier::WaitForAnalytics() {
  if (!DeltaDNAManager::state.initialized) co_await Until([] { return DeltaDNAManager::state.initialized; });
  DeltaDNAManager::SetSegments(_configurationDataHolder->SegmentIds());
}

void UserDataUpdateNotifier::UserProgressUpdated(ClientServerDataState state) {
  HybridDebug::Log(DebugLogType::Log, ">>UserProgressUpdated {}", EnumName(state));
  _userProgressReady = true;
  CheckIfProviderIsReady();
}

void UserDataUpdateNotifier::CheckIfProviderIsReady() {
  if (!_configurationReady || !_userProgressReady || std::exchange(_providerDispatched, true)) return;
  ProvideReady->Dispatch();
}
