// Whether the game is online, as everybody who talks to a server asks first.
#pragma once

#include "framework/AnyThreadEvent.h"

class IInternetConnectivity {
 public:
  virtual ~IInternetConnectivity() = default;

  AnyThreadEvent<bool> OnConnectivityChange;  // on the main thread, with the new state
  virtual bool IsOnline() const = 0;          // false until a first probe came back; any thread
  virtual void Init() = 0;                    // starts watching
};
