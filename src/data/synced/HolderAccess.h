// What PlokConfigurations and PlokPlayerProgress read from: the holder that is registered as `I` or, until
// there is one, an `Own` with the shipped records.
#pragma once

#include <memory>

#include "framework/ServiceLocator.h"

template <class I, class Own>
class HolderAccess {
 public:
  I* Registered() {
    if (!holder) holder = ServiceLocator::Find<I>();
    return holder.get();
  }
  I& Holder() {
    if (Registered()) {
      shipped.reset();
      return *holder;
    }
    if (!shipped) {
      shipped = std::make_unique<Own>();
      for (auto& key : shipped->GetAllKeys()) shipped->LoadFromResources(*shipped->GetMember(key));
    }
    return *shipped;
  }

 private:
  std::shared_ptr<I> holder;
  std::unique_ptr<Own> shipped;
};
