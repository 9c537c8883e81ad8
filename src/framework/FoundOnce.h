// A service that each event needs, without the container's search, which would be a third of the event's
// cost. Unlike LazySLV it keeps nothing alive, and does without a service that nobody registered. Main
// thread.
#pragma once

#include "framework/ServiceLocator.h"

template <class T>
class FoundOnce {
 public:
  std::shared_ptr<T> Get() {
    auto service = known.lock();
    if (!service) known = service = ServiceLocator::Find<T>();
    return service;
  }

 private:
  std::weak_ptr<T> known;
};
