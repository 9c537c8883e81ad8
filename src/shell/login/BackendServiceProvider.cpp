#include "shell/login/BackendServiceProvider.h"

#include "analytics/DeltaDNAManager.h"
#include "data/DataManager.h"
#include "framework/HybridDebug.h"
#include "shell/IZandrimaConsentService.h"
#include "shell/login/DeltaDnaZkvService.h"
#include "shell/login/LoginFeedback.h"
#include "shell/login/ZkvAppleLoginService.h"
#include "shell/login/ZkvFacebookLoginService.h"

namespace {
constexpr const char* Stage = "BackendServiceProvider.Init";
}

void BackendServiceProvider::LoadLoginFeedBackSystem() {
  _loginFeedback->AddLoginDependencies(*_loginService, *this);
}

void BackendServiceProvider::AddConnectivityListeners() {
  if (std::exchange(_connectivityListenersActive, true)) return;
  _internetConnectivity->OnConnectivityChange.Add(*this, &BackendServiceProvider::OnConnectivityChange);
}

void BackendServiceProvider::OnConnectivityChange(bool online) {
  if (online && _loginService->State() != LoginState::LoggedIn && !_loginService->IsAuthenticating())
    ManualLogin = true;
}

void BackendServiceProvider::Init() {
  HybridDebug::Log(DebugLogType::Log, "BackendServiceProvider Init");
  HybridDebug::AddHistory("Initialising");
  _loginService->Authenticate()
      ->Then(*this, &BackendServiceProvider::OnAuthenticated)
      ->Catch(*this, [](const ExceptionPtr& error) {
        DeltaDNAManager::EventLoginFlow(Stage, false, "");
        HybridDebug::LogError("ZKV authentication failed", *error);
      });
  // The links listen from now on, offline too: a logout there must end the stored session.
  _facebookLogin->Listen();
  ServiceLocator::Resolve<ZkvAppleLoginService>()->Listen();
}

void BackendServiceProvider::OnAuthenticated() {
  HybridDebug::AddHistory("Authenticated with ZKV");
  _userResponseStore->Init();
  _consentService->Init();
  _synchronizer->ExecuteOnThread(*this, &BackendServiceProvider::ConnectFacebook);
  _synchronizer->ExecuteOnThread(*this, [this] { _analyticsLink->Init(); });
  if (_triggerPostLoginEvent) _loginService->ProcessLoginEventsIfRelevant();
  DeltaDNAManager::EventLoginFlow(Stage, true, "");
  _executor->Run(RefreshMapAfterManualLogin());
}

void BackendServiceProvider::ConnectFacebook() {
  _triggerPostLoginEvent = _facebookLogin->ConnectFacebookIfNecessary();
  if (_triggerPostLoginEvent) _loginService->ProcessLoginEventsIfRelevant();  // unless that was done already
}

Routine BackendServiceProvider::RefreshMapAfterManualLogin() {
  co_await Seconds(5);
  if (!ManualLogin || !FindLoaded<DataManager>()) co_return;
  DataManager::Instance()->ForceRefreshMap();
  ManualLogin = false;
}
