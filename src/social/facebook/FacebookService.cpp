#include "social/facebook/FacebookService.h"

#include "engine/Enum.h"
#include "framework/HybridDebug.h"
#include "platform/LocalSettings.h"

// The kit may find at any time that the network no longer takes its token.
LoginState FacebookService::LoginState() const {
  return loginState == ::LoginState::LoggedIn && !_kit->IsLoggedIn() ? ::LoginState::LoggedOut : loginState;
}

void FacebookService::UpdateState() {
  loginState = _kit->IsLoggedIn() ? ::LoginState::LoggedIn : ::LoginState::LoggedOut;
}

void FacebookService::Initialize() {
  const FacebookInititalizationInfo info{.AppId = LocalSettings::Get("facebook-app-id")};
  HybridDebug::AddHistory("FACEBOOK SERVICE : App Id " + info.AppId);
  UpdateState();
  if (_initializationState == InitializationState::Initializing) return;
  if (_kit->IsInitialized()) return _kit->ActivateApp();
  _initializationState = InitializationState::Initializing;
  _kit->Init(info, {*this, [this](bool isGameShown) { OnHideEngineEvent.Dispatch(isGameShown); }},
             {*this, &FacebookService::OnInitComplete});
}

void FacebookService::OnInitComplete() {
  UpdateState();
  InitCompleteEvent.Dispatch();
  if (!_kit->IsInitialized()) {
    _initializationState = InitializationState::NotInitialized;
    return HybridDebug::AddHistory("FACEBOOK SERVICE: Failed to Initialize the Facebook SDK");
  }
  _initializationState = InitializationState::Initialized;
  _kit->ActivateApp();
  if (LoginState() == ::LoginState::LoggedIn) UsedIDAssignedEvent.Dispatch(UserId());
}

void FacebookService::Login() {
  if (const auto state = LoginState(); state == ::LoginState::LoggedIn || state == ::LoginState::LoggingIn)
    return HybridDebug::AddHistory(
        fmt::format("FACEBOOK SERVICE: Discard FB login, state = {}", EnumName(state)));
  loginState = ::LoginState::LoggingIn;
  _kit->LogInWithReadPermissions({"public_profile,email,user_friends"},
                                 {*this, &FacebookService::OnLoginComplete});
}

void FacebookService::OnLoginComplete() {
  if (_kit->IsLoggedIn()) {
    HybridDebug::AddHistory("FACEBOOK SERVICE: Logged in with UserID: " + UserId());
    UsedIDAssignedEvent.Dispatch(UserId());
  } else {
    HybridDebug::AddHistory("FACEBOOK SERVICE: User cancelled login");
  }
  UpdateState();
  LoginCompleteEvent.Dispatch();
}

void FacebookService::Logout() {
  HybridDebug::AddHistory("FACEBOOK SERVICE : Logging out");
  _kit->LogOut();
  UsedIDAssignedEvent.Dispatch({});
  loginState = ::LoginState::LoggedOut;
  LogoutCompleteEvent.Dispatch();
}
