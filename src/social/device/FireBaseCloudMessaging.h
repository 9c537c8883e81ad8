// Ties the player to the push-marketing service: once the push kit has a token and the backend a user, that
// user's id is handed over. Messages are only logged. What the kit tells on its threads is brought to the
// main one.
#pragma once

#include <set>

#include "engine/Component.h"
#include "framework/ServiceLocator.h"
#include "platform/PushKits.h"

class ILoginService;

class IFirebaseListener {
 public:
  virtual ~IFirebaseListener() = default;
  virtual void OnTokenReceived(const std::string& token) = 0;
};

class FireBaseCloudMessaging final : public Tracked {
 public:
  void Init();  // with a check of its own
  void Init(DependencyStatus status);
  void Dispose();

  // A listener unregisters before it ends. One that comes late is told at once.
  void Register(IFirebaseListener& listener);
  void Unregister(IFirebaseListener& listener) { listeners.erase(&listener); }
  bool ISTokenValid() const { return !pushToken.empty(); }

 private:
  void OnTokenReceived();
  void OnZKVLoginToRegisterBraze(ILoginService& login);

  LazySLV<ILoginService> _loginService;
  LazySLV<IPushKit> _kit;
  LazySLV<IPushMarketingKit> _marketing;
  std::set<IFirebaseListener*> listeners;
  std::string pushToken;  // what the marketing service knows the player by: the backend's user id
  DependencyStatus dependencyStatus = DependencyStatus::UnavailableOther;
};

// Starts the messaging when the push kit has found that it can run.
class FirebaseManager final : public Component {
 public:
  FireBaseCloudMessaging messaging;
  bool dependenciesChecked = false, dependenciesOK = false;

  void OnStart() override;

 private:
  void OnChecked(DependencyStatus status);
};
