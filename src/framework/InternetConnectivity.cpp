#include "framework/InternetConnectivity.h"

#include "engine/Device.h"

void InternetConnectivity::Init() {
  if (!std::exchange(watching, true)) _coroutineExecutor->Run(Watch());
}

void InternetConnectivity::SetOnline(bool online) {
  if (_isOnline.exchange(online) != online) OnConnectivityChange(online);
}

Routine InternetConnectivity::Watch() {
  while (true) {
    if (Device::Network() == Reachability::NONE) {
      SetOnline(false);
    } else if (!_isOnline) {
      onlineCheckRequest = WebRequest::Head(probeAddress);
      co_await Until([this] { return onlineCheckRequest->IsDone(); });
      SetOnline(!onlineCheckRequest->Failed());
      co_await RealSeconds(ConnectivityTestInterval);
    }
    co_await RealSeconds(ReachabilityInterval);
  }
}
