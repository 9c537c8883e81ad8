#include "backend/spare/GameObjectVisibilityBasedOnConnection.h"

static const Register<GameObjectVisibilityBasedOnConnection> type;

using Self = GameObjectVisibilityBasedOnConnection;

void Self::Bind(Fields& f) { f("_objectToHide", _objectToHide)("Check", &Self::Check); }

void Self::OnCreate() {
  loggedIn = _loginService->IsAuthenticated();
  if (!loggedIn) _loginService->OnLogin.OnEvent.Add(*this, &Self::OnLogin);
  internetPresent = _internetConnectivity->IsOnline();
  _internetConnectivity->OnConnectivityChange.Add(*this, &Self::OnConnectivityChange);
}

void Self::OnLogin(const ILoginService& loginService) {
  loggedIn = loginService.IsAuthenticated();
  Check();
}

void Self::OnConnectivityChange(bool online) {
  internetPresent = online;
  Check();
}

void Self::ShowElement(bool value) {
  for (auto& object : _objectToHide)
    if (object) object->SetActive(value);
}
