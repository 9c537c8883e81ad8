#include "social/device/FireBaseCloudMessaging.h"

#include "backend/ILoginService.h"
#include "framework/ThreadSynchronizer.h"

static const Register<FirebaseManager> type;

namespace {

// A function for any thread that calls back on the main one.
template <class T>
std::function<void(T)> OnMainThread(Callback<T> callback) {
  return [callback, synchronizer = ServiceLocator::Resolve<IThreadSynchronizer>()](T value) {
    synchronizer->ExecuteOnThread(Always, [callback, value] { callback(value); });
  };
}

}  // namespace

void FirebaseManager::OnStart() {
  if (auto kit = ServiceLocator::Find<IPushKit>())
    kit->CheckAndFixDependencies(OnMainThread<DependencyStatus>({*this, &FirebaseManager::OnChecked}));
}

void FirebaseManager::OnChecked(DependencyStatus status) {
  dependenciesChecked = true;
  dependenciesOK = status == DependencyStatus::Available;
  if (!dependenciesOK)
    return LogError("---  Could not resolve all Firebase dependencies: {}", EnumName(status));
  messaging.Init(status);
}

void FireBaseCloudMessaging::Init() {
  dependencyStatus = DependencyStatus::UnavailableOther;
  auto checked = [this](DependencyStatus status) {
    LogInfo(">>DependencyStatus: {}", EnumName(status));
    if (status != DependencyStatus::Available)
      LogWarning(">>Firebase dependency error: {}", EnumName(status));
    Init(status);
  };
  _kit->CheckAndFixDependencies(OnMainThread<DependencyStatus>({*this, checked}));
}

void FireBaseCloudMessaging::Init(DependencyStatus status) {
  dependencyStatus = status;
  if (status != DependencyStatus::Available) return;
  auto log = [](std::string message) { LogInfo("@@Firebase OnMessageReceived: {}", message); };
  _kit->SetHandlers(
      {.tokenReceived = OnMainThread<std::string>({*this, &FireBaseCloudMessaging::OnTokenReceived}),
       .messageReceived = OnMainThread<std::string>({*this, log})});
}

void FireBaseCloudMessaging::Dispose() {
  listeners.clear();
  if (dependencyStatus == DependencyStatus::Available) _kit->SetHandlers({});
}

void FireBaseCloudMessaging::Register(IFirebaseListener& listener) {
  listeners.insert(&listener);
  if (ISTokenValid()) listener.OnTokenReceived(pushToken);
}

// Binds whoever is logged in at once, and each player who logs in later.
void FireBaseCloudMessaging::OnTokenReceived() {
  auto& logins = _loginService->OnLogin.OnEvent;
  logins.Remove(*this, &FireBaseCloudMessaging::OnZKVLoginToRegisterBraze);
  logins.Add(*this, &FireBaseCloudMessaging::OnZKVLoginToRegisterBraze);
}

void FireBaseCloudMessaging::OnZKVLoginToRegisterBraze(ILoginService& login) {
  LogInfo(">>Firebase OnTokenReceived");
  if (login.UserId().empty()) return;
  pushToken = login.UserId();
  LogInfo("@@Firebase Token: [ {} ] ", pushToken);
  LogInfo("@@AppboyBinding.ChangeUser({})", pushToken);
  try {
    _marketing->ChangeUser(pushToken);
  } catch (const std::exception& e) {
    LogInfo("@@Appboy exception during ChangeUser: {}", e.what());
  }
  LogInfo("@@AppboyBinding after ChangeUser");
  for (auto* listener : std::set(listeners))
    if (listeners.contains(listener)) listener->OnTokenReceived(pushToken);
}
