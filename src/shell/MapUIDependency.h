// What the map's panel about the connection offers to others.
#pragma once

#include "engine/Callback.h"
#include "engine/Scene.h"

class MapUIDependency final : public Component {
 public:
  static inline Once<MapUIDependency> Instance;

  Event<> ReLogin;  // starts a new login; ILoginFeedback::LoginPlayer does so in every scene

  void OnCreate() override { Instance.Claim(*this); }
};
