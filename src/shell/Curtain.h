// The curtain between two scenes.
#pragma once

#include "engine/Scene.h"

class Curtain : public Component {
 public:
  static inline Once<Curtain> Instance;

  virtual void GoToScene(const std::string& scene, bool flow) = 0;
  // Shows the game; true: not before the player's data is there.
  virtual void FlowToScene(bool waitingUserData) = 0;
};
