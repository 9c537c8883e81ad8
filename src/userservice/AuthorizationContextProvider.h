// The one session of the game, in memory and in a file: whose it is, and its two tokens. The session token
// lasts for one run; the refresh token gets the next. When the file fails, memory goes on alone. Main thread.
#pragma once

#include <atomic>

#include "backend/ILogger.h"
#include "backend/PersistentStorage.h"
#include "engine/Callback.h"
#include "userservice/Authenticator.h"
#include "userservice/session/Token.h"

template <class T>
struct AuthorizationContextOf {
  std::int32_t AuthenticatorHash = 0;  // of the credential that made the session
  std::optional<std::string> ClientType;
  std::optional<T> SessionToken, RefreshToken;
  void Bind(Fields& f) {
    f("AuthenticatorHash", AuthenticatorHash)("ClientType", ClientType);
    f("SessionToken", SessionToken)("RefreshToken", RefreshToken);
  }
};
using AuthorizationContext = AuthorizationContextOf<Token>;

class AuthorizationContextProvider {
 public:
  static constexpr const char* StorageKey = "UserService.AuthorizationContext";

  AuthorizationContextProvider(std::shared_ptr<PersistentStorage> storage, std::shared_ptr<ILogger> logger)
      : _storage(std::move(storage)), _logger(std::move(logger)) {}

  const AuthorizationContext& Context();  // the stored one at first; an empty one when there is none
  // A session token was got in this run, and has not expired where that is asked.
  bool IsLoggedIn(bool validateSessionToken) const;
  bool IsLoggedIn(const Authenticator& authenticator, bool validateSessionToken) const;

  void CreateContext(AuthorizationContext context);           // of a new login
  void RenewContext(Token sessionToken, Token refreshToken);  // of the same
  void ResetSessionToken() { held.value().SessionToken.reset(); }
  void RemoveContext();

  // Changes when a login begins or ends, not with a refresh: what was begun under another number belongs to
  // another account. Any thread.
  int LoginNumber() const { return loginNumber; }

  Event<const std::string&> SessionTokenUpdated;

 private:
  std::optional<AuthorizationContext> Restore() const;
  void Hold(AuthorizationContext context);
  void Warn(const char* operation, const char* trying, const std::exception& error) const;

  std::shared_ptr<PersistentStorage> _storage;
  std::shared_ptr<ILogger> _logger;
  std::optional<AuthorizationContext> held;
  std::atomic<int> loginNumber = 0;
};
