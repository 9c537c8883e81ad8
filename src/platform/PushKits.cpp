#include "platform/PushKits.h"

void LocalPushKit::CheckAndFixDependencies(std::function<void(DependencyStatus)> done) {
  workers.emplace_back([done = std::move(done)] { done(DependencyStatus::Available); });
}

void LocalPushKit::SetHandlers(Handlers given) {
  std::lock_guard guard(lock);
  handlers = std::move(given);
  if (!handlers.tokenReceived) return;
  workers.emplace_back([this] {
    std::lock_guard delivering(lock);
    if (handlers.tokenReceived) handlers.tokenReceived("local");
  });
}
