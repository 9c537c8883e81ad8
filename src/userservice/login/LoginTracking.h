// Reports each new session to the backend, with the device and where the installation came from. Nobody waits
// for it: the game's observer hears how it went.
#pragma once

#include "userservice/ClientInfo.h"
#include "userservice/calls/UserServiceApi.h"
#include "userservice/device/AuthenticationContextProvider.h"

struct InstallationTrackingObserver {
  std::function<void(const Exception&)> OnException;
  std::function<void()> OnSuccess;  // may be none
};

class LoginTracking final : public Tracked {
 public:
  LoginTracking(std::shared_ptr<UserServiceApi> api, std::shared_ptr<AuthenticationContextProvider> device,
                std::shared_ptr<ClientInfo> clientInfo,
                std::shared_ptr<InstallationTrackingObserver> observer)
      : _api(std::move(api)),
        _device(std::move(device)),
        _clientInfo(std::move(clientInfo)),
        _observer(std::move(observer)) {}

  void TrackLogin(std::optional<std::string> clientType);

 private:
  IPromise<> TrackLoginAsync(std::optional<std::string> clientType);

  std::shared_ptr<UserServiceApi> _api;
  std::shared_ptr<AuthenticationContextProvider> _device;
  std::shared_ptr<ClientInfo> _clientInfo;
  std::shared_ptr<InstallationTrackingObserver> _observer;
};
