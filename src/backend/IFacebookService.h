// The only door to Facebook's own library: its start, logging in and out, and who is logged in. The Facebook
// manager drives it; the backend's login listens to it. Main thread.
#pragma once

#include <optional>
#include <string>

#include "framework/EventTrigger.h"
#include "framework/LoginState.h"
#include "platform/SocialKit.h"

class IFacebookService {
 public:
  virtual ~IFacebookService() = default;

  virtual ::LoginState LoginState() const = 0;
  virtual std::optional<AccessToken> UserToken() const = 0;
  std::string UserId() const { return UserToken().value_or(AccessToken()).UserId; }
  std::string UserTokenString() const { return UserToken().value_or(AccessToken()).TokenString; }

  virtual void Initialize() = 0;
  virtual void SetGraphAPI(const std::string& graphAPIVersion) = 0;
  virtual void Login() = 0;  // nothing while one runs, or when somebody is logged in
  virtual void Logout() = 0;

  EventTrigger<std::string> UsedIDAssignedEvent;  // empty at a logout
  EventTrigger<bool> OnHideEngineEvent;           // true: the game is shown again
  EventTrigger<> LoginCompleteEvent;              // also of one that failed or was cancelled
  EventTrigger<> LogoutCompleteEvent;
  EventTrigger<> InitCompleteEvent;  // also of a start that failed
};
