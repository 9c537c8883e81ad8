// Shows some objects only while the player is logged in and online: buttons and panels that need the server.
#pragma once

#include "engine/Component.h"
#include "framework/InternetConnectivity.h"

// What the framework needs to know of the login service, which answers for this too.
class ILoginState {
 public:
  virtual ~ILoginState() = default;
  virtual bool IsAuthenticated() const = 0;
  // After each login; at once when there was one already.
  virtual void WhenLoggedIn(Callback<> listener) = 0;
};

class GameObjectVisibilityBasedOnConnection final : public Component {
 public:
  void Check() { ShowElement(loggedIn && internetPresent); }

  void OnCreate() override;
  void OnEnable() override { Check(); }
  void Bind(Fields& f) override;

 private:
  void OnLogin();
  void OnConnectivityChange(bool online);
  void ShowElement(bool value);

  LazySLV<IInternetConnectivity> _internetConnectivity;
  LazySLV<ILoginState> _loginService;
  bool loggedIn = false, internetPresent = false;
  std::vector<Ref<SceneObject>> _objectToHide;
};
