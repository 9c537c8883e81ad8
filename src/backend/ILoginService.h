// The player's account at the backend: who is logged in, and the events of coming and going. Main thread.
// A test's twin derives from OfflineLoginService (backend/connection/OfflineBackend.h).
#pragma once

#include "framework/EventTrigger.h"
#include "framework/LoginState.h"
#include "framework/Promise.h"

// What the player is told about the connection.
enum class LoginProcessFeedback { OnlineMode, OfflineMode, BackendIssue, LoggingIn };

class ILoginService : public Tracked {
 public:
  // A login was begun, so the user id is the stored one or the server's. It is empty until the first login of
  // an installation is through.
  virtual bool IsAuthenticated() const = 0;
  virtual std::string UserId() const = 0;
  // For ids of the maker's backend; the hosted one and the social network know the player by others. Whoever
  // shows a row of players asks the row: `LeaderboardRowData::isYou`.
  bool IsUserIDMyID(const std::string& idToCheck) const {
    return !idToCheck.empty() && idToCheck == UserId();
  }
  virtual bool IsAuthenticating() const = 0;
  virtual LoginState State() const = 0;
  virtual IPromise<std::string> SessionToken() = 0;

  // With the stored session, else as the user of this device. A failure starts the offline mode.
  virtual IPromise<> Authenticate() = 0;
  // Whoever asked for a login calls this when it succeeded: the user id is fetched, then OnLogin fires.
  virtual void ProcessLoginEventsIfRelevant() = 0;
  virtual IPromise<> LoginFacebook(std::string accessToken) = 0;
  virtual IPromise<> LoginApple(std::string identityToken) = 0;
  virtual IPromise<> LogoutFacebook() = 0;  // and logs in as the user of this device
  virtual IPromise<> ConnectExternalUserId(std::string externalUserId) = 0;

  virtual IPromise<std::string> GetUserName() = 0;  // empty when the player has none
  virtual IPromise<> UpdateUserName(std::string name) = 0;

  bool AutomaticLogin = true;  // false once the player has asked for one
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
  virtual void LoginPlayer() {}                     // he asks for one, in any scene
  // The player is told that the connection fares badly, and may log in again.
  virtual bool InUse() const { return LoginProcessFeedback() != ::LoginProcessFeedback::OnlineMode; }
};
