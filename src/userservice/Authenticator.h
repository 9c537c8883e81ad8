// A credential with which a user logs in, registers, connects or deletes an account. The game makes them; the
// kind chooses the strategies.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

struct Authenticator {
  // Their names go into the hash that is stored with a session: never rename one.
  enum class Kind {
    StandaloneUserAuthenticator,  // the device
    FacebookAccessToken,
    FacebookSignedRequest,
    FacebookLimitedLoginToken,
    AppleIdToken,
    ExternalToken,
    GoogleIdToken,
    QyxConnectAccessToken,  // the account across the maker's games
    InstallationToken,
    InstallationTokenOrDeviceId
  };

  Kind kind = Kind::StandaloneUserAuthenticator;
  std::optional<std::string> ClientType, Token;

  std::int32_t GetPersistentHash() const;  // the same in every run and on every device
  static std::string FullName(Kind kind);
};
