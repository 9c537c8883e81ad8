// The player's account at the backend: who is logged in, and the events of coming and going.
#pragma once

#include "framework/EventTrigger.h"
#include "framework/Promise.h"

// What the player is told about the connection.
enum class LoginProcessFeedback { OnlineMode, OfflineMode, BackendIssue, LoggingIn };

class ILoginService : public Tracked {
 public:
  virtual bool IsAuthenticated() const = 0;  // a user id is known
  virtual std::string UserId() const = 0;
  virtual IPromise<> Authenticate() = 0;

  EventTrigger<ILoginService&> OnLogin, OnLoginFailed;
  EventTrigger<std::string> OnLogout;              // the user id
  Event<LoginProcessFeedback> UpdateLoginProcess;  // raised by whoever learns how the connection fares
};

// Keeps the last report.
class ILoginFeedback {
 public:
  virtual ~ILoginFeedback() = default;
  virtual ::LoginProcessFeedback LoginProcessFeedback() const = 0;
  virtual bool IsLoginIn() const { return false; }  // a login that the player asked for is running
  // The player is told that the connection fares badly, and may log in again.
  virtual bool InUse() const { return LoginProcessFeedback() != ::LoginProcessFeedback::OnlineMode; }
};
