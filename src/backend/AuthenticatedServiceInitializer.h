// Tells the game's services that a player logged in, changed, went offline or logged out. Those of priority 1
// hear it at once, the others 3 seconds later, when the first ones have their data.
#pragma once

#include <initializer_list>

#include "backend/ILoginService.h"
#include "framework/CoroutineExecutor.h"

enum class AuthenticationType { FirstTimeLogin, UserChange, OfflineMode };

struct LoginListener {
  const char* name;                       // for the log
  int priority;                           // 1: at once
  Callback<const std::string&> callback;  // the user id
};

class IAuthenticatedServiceInitializer {
 public:
  virtual ~IAuthenticatedServiceInitializer() = default;
  // For a first login that already happened the listener is called within this call.
  virtual void AddLoginListener(LoginListener listener, std::initializer_list<AuthenticationType> types) = 0;
  virtual void AddLogoutListener(LoginListener listener) = 0;
};

class AuthenticatedServiceInitializer final : public Tracked, public IAuthenticatedServiceInitializer {
 public:
  AuthenticatedServiceInitializer(std::shared_ptr<ILoginService> loginService,
                                  std::shared_ptr<ICoroutineExecutor> executor);
  void AddLoginListener(LoginListener listener, std::initializer_list<AuthenticationType> types) override;
  void AddLogoutListener(LoginListener listener) override;

 private:
  using Listeners = std::vector<LoginListener>;

  void Listen();
  void OnLogin(ILoginService& service);
  void OnLoginFailed(ILoginService& service);
  void OnLogout(const std::string& userId);
  void Run(const Listeners& listeners);
  static void Call(const LoginListener& listener, const std::string& userId);
  static Routine CallLater(Listeners listeners, std::string userId);

  std::shared_ptr<ILoginService> _loginService;
  std::shared_ptr<ICoroutineExecutor> _executor;
  Listeners _initializeProcesses, _restartProcesses, _offlineModeProcesses, _logoutProcesses;
  std::string _currentUserID;
  bool listening = false, _alreadyloggedIn = false, _isOffine = false;
};
