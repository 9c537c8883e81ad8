/*
 * Keeps the online flag current from a single coroutine, however often Init is called. Listeners
 * hear of changes only, not of each look.
 */
#include "framework/network/InternetConnectivity.h"

#include "engine/Device.h"

void InternetConnectivity::Init() {
  if (!std::exchange(watching, true)) _coroutineExecutor->Run(Watch(*this));
}

void InternetConnectivity::SetOnline(bool online) {
  if (_isOnline.exchange(online) != online) OnConnectivityChange(online);
}

// The executor may live longer than the service.
Routine InternetConnectivity::Watch(Ref<InternetConnectivity> service) {
  while (service) {
    if (Device::Network() == Reachability::NONE || service->probeAddress.empty()) {
      service->SetOnline(false);
    } else if (!service->_isOnline) {
      service->onlineCheckRequest = WebRequest::Head(service->probeAddress);
      // A service that is gone ends the wait too, and its request must not be touched then.
      co_await Until([service] { return !service || service->onlineCheckRequest->IsDone(); });
      if (!service) co_return;
      service->SetOnline(!service->onlineCheckRequest->Failed());
      // Whatever the answer, 25 + 0.5 seconds pass before the next look.
      co_await RealSeconds(ConnectivityTestInterval);
    }
    co_await RealSeconds(ReachabilityInterval);
  }
}
