// Describes the device to the backend, for its registration and for the report of each login: the facts by
// the names they have on the wire. They are gathered once a run. Only the device's id must be there; any
// other fact that can't be read is logged and left out. Main thread.
#pragma once

#include "userservice/DeviceGuidProvider.h"
#include "userservice/calls/Platforms.h"

class IAppTracking;
class ISystem;

class AuthenticationContextProvider final : public Tracked {
 public:
  AuthenticationContextProvider(ClientPlatform platform, std::shared_ptr<ISystem> system,
                                std::shared_ptr<IAppTracking> appTracking,
                                std::shared_ptr<DeviceGuidProvider> guids, std::shared_ptr<ILogger> logger);

  IPromise<JsonValue> GetAuthenticationContextAsync();
  const PlatformCalls& Calls() const { return PlatformCalls::Of(platform); }

 private:
  void AddPlatformFacts(JsonValue& facts) const;
  void AddCommonFacts(JsonValue& facts) const;
  IPromise<std::string> GetAdvertisingIdAsync() const;
  JsonValue GetSafe(const char* name, const std::function<std::optional<std::string>()>& read) const;
  void Warn(const char* fact, const std::exception& error) const;

  ClientPlatform platform;
  std::shared_ptr<ISystem> _system;
  std::shared_ptr<IAppTracking> _appTracking;
  std::shared_ptr<DeviceGuidProvider> _guids;
  std::shared_ptr<ILogger> _logger;
  JsonValue built;
};
