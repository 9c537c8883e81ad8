// Tells the game whether it is online: the device's own flag, looked at every half second, and a real request while the
// game believes it is offline. False until the first request has succeeded.
#pragma once

#include "engine/Web.h"
#include "framework/AnyThreadEvent.h"
#include "framework/CoroutineExecutor.h"
#include "framework/ServiceLocator.h"

class IInternetConnectivity {
 public:
  virtual ~IInternetConnectivity() = default;
  // Raised on the main thread when the state changes, with the new one. Any thread may add and remove.
  AnyThreadEvent<bool> OnConnectivityChange;
  virtual bool IsOnline() const = 0;  // any thread
  virtual void Init() = 0;
};

class InternetConnectivity final : public IInternetConnectivity, public Tracked {
 public:
  // probeAddress: the https address of a site that is always there and answers HEAD requests.
  explicit InternetConnectivity(std::string probeAddress) : probeAddress(std::move(probeAddress)) {}

  bool IsOnline() const override { return _isOnline; }
  void Init() override;

 private:
  Routine Watch();
  void SetOnline(bool online);

  static constexpr float ReachabilityInterval = 0.5f, ConnectivityTestInterval = 25;  // seconds

  LazySLV<ICoroutineExecutor> _coroutineExecutor;
  std::string probeAddress;
  std::shared_ptr<WebRequest> onlineCheckRequest;
  std::atomic<bool> _isOnline{false};
  bool watching = false;
};
