// Tells the backend after each login under which id the analytics know the player, so that the two can be
// joined.
#pragma once

#include "backend/AuthenticatedServiceInitializer.h"
#include "framework/ServiceLocator.h"

class DeltaDnaZkvService final : public Tracked {
 public:
  void Init();

 private:
  void RegisterCredentialWithZkv();
  Routine Connect();

  LazySLV<ILoginService> _loginService;
  LazySLV<ICoroutineExecutor> _executor;
  LazySLV<IAuthenticatedServiceInitializer> _logins;
  bool listening = false;
};
