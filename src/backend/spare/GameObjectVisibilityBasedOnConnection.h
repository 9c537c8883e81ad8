// Shows some objects only while the player is logged in and online: buttons and panels that need the server.
#pragma once

#include "backend/ILoginService.h"
#include "engine/Component.h"
#include "framework/IInternetConnectivity.h"
#include "framework/ServiceLocator.h"

class GameObjectVisibilityBasedOnConnection final : public Component {
 public:
  void Check() { ShowElement(loggedIn && internetPresent); }

  void OnCreate() override;
  void OnEnable() override { Check(); }
  void Bind(Fields& f) override;

 private:
  void OnLogin(const ILoginService& loginService);
  void OnConnectivityChange(bool online);
  void ShowElement(bool value);

  LazySLV<IInternetConnectivity> _internetConnectivity;
  LazySLV<ILoginService> _loginService;
  bool loggedIn = false, internetPresent = false;
  std::vector<Ref<SceneObject>> _objectToHide;
};
