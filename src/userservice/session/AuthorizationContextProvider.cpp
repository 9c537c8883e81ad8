#include "userservice/AuthorizationContextProvider.h"

namespace {
using ObsoleteAuthorizationContext = AuthorizationContextOf<std::string>;
}

const AuthorizationContext& AuthorizationContextProvider::Context() {
  if (held) return *held;
  try {
    held = Restore();
  } catch (const std::exception& e) {
    Warn("RestoreData", "restore data from", e);
    _storage->KeepAside(StorageKey);
  }
  if (!held) held.emplace();
  ResetSessionToken();
  return *held;
}

std::optional<AuthorizationContext> AuthorizationContextProvider::Restore() const {
  try {
    return _storage->RestoreData<AuthorizationContext>(StorageKey);
  } catch (const DtoFormatterException&) {
    const auto old = _storage->RestoreData<ObsoleteAuthorizationContext>(StorageKey).value();
    AuthorizationContext context{old.AuthenticatorHash, old.ClientType};
    if (old.RefreshToken) context.RefreshToken = Token{*old.RefreshToken, {UtcTime::Never}};
    return context;
  }
}

bool AuthorizationContextProvider::IsLoggedIn(bool validateSessionToken) const {
  return held && held->SessionToken && !held->SessionToken->Value.empty() &&
         (!validateSessionToken || held->SessionToken->IsValid());
}

bool AuthorizationContextProvider::IsLoggedIn(const Authenticator& authenticator,
                                              bool validateSessionToken) const {
  return IsLoggedIn(validateSessionToken) && held->AuthenticatorHash == authenticator.GetPersistentHash();
}

void AuthorizationContextProvider::CreateContext(AuthorizationContext context) {
  loginNumber++;
  Hold(std::move(context));
}

void AuthorizationContextProvider::RenewContext(Token sessionToken, Token refreshToken) {
  const AuthorizationContext& old = Context();
  Hold({old.AuthenticatorHash, old.ClientType, std::move(sessionToken), std::move(refreshToken)});
}

void AuthorizationContextProvider::Hold(AuthorizationContext context) {
  held = context;
  const auto session = std::exchange(context.SessionToken, std::nullopt);  // no later run would use it
  try {
    _storage->StoreData(StorageKey, context);
  } catch (const std::exception& e) {
    Warn("StoreData", "store data in", e);
  }
  if (session) SessionTokenUpdated(session->Value);
}

void AuthorizationContextProvider::RemoveContext() {
  loginNumber++;
  held.emplace();  // not none: a file that won't go must not be read again
  try {
    _storage->RemoveData(StorageKey);
  } catch (const std::exception& e) {
    Warn("RemoveData", "remove data in", e);
  }
}

void AuthorizationContextProvider::Warn(const char* operation, const char* trying,
                                        const std::exception& error) const {
  _logger->Log(LogLevel::Warn, fmt::format("IPersistentStorage.{}() failed trying to {} file '{}'. Error: {}",
                                           operation, trying, StorageKey, error.what()));
}
