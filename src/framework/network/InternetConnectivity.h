// Looks at the device's own network flag every half second, and sends a real request only while the game
// believes it is offline and the device has a network.
#pragma once

#include "engine/Web.h"
#include "framework/CoroutineExecutor.h"
#include "framework/IInternetConnectivity.h"
#include "framework/ServiceLocator.h"

class InternetConnectivity final : public IInternetConnectivity, public Tracked {
 public:
  // probeAddress: the https address of a site that is always there and answers HEAD requests.
  // Without one the game stays offline.
  explicit InternetConnectivity(std::string probeAddress) : probeAddress(std::move(probeAddress)) {}

  bool IsOnline() const override { return _isOnline; }
  void Init() override;

 private:
  static Routine Watch(Ref<InternetConnectivity> service);
  void SetOnline(bool online);

  static constexpr float ReachabilityInterval = 0.5f, ConnectivityTestInterval = 25;  // seconds

  LazySLV<ICoroutineExecutor> _coroutineExecutor;
  std::string probeAddress;
  std::shared_ptr<WebRequest> onlineCheckRequest;
  std::atomic<bool> _isOnline{false};
  bool watching = false;
};
