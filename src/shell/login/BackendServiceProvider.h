// Starts the session with the backend: the login, then in their order the services that need an account. The
// composition root calls it once, the player's "reconnect" again.
#pragma once

#include "backend/ILoginService.h"
#include "framework/IInternetConnectivity.h"
#include "framework/ServiceLocator.h"
#include "framework/ThreadSynchronizer.h"

class DeltaDnaZkvService;
class IUserResponseStore;
class IZandrimaConsentService;
class LoginFeedback;
class ZkvFacebookLoginService;

class BackendServiceProvider final : public Tracked {
 public:
  void LoadLoginFeedBackSystem();
  void AddConnectivityListeners();
  void Init();

  bool ManualLogin = false;  // the player asked for this login, so the map is there and wants refreshing

 private:
  void OnConnectivityChange(bool online);
  void OnAuthenticated();
  void ConnectFacebook();
  Routine RefreshMapAfterManualLogin();

  LazySLV<ILoginService> _loginService;
  LazySLV<LoginFeedback> _loginFeedback;
  LazySLV<ZkvFacebookLoginService> _facebookLogin;
  LazySLV<IInternetConnectivity> _internetConnectivity;
  LazySLV<DeltaDnaZkvService> _analyticsLink;
  LazySLV<IThreadSynchronizer> _synchronizer;
  LazySLV<ICoroutineExecutor> _executor;
  LazySLV<IZandrimaConsentService> _consentService;
  LazySLV<IUserResponseStore> _userResponseStore;
  bool _connectivityListenersActive = false;
  bool _triggerPostLoginEvent = true;  // false: the last login was followed by one with Facebook
};
