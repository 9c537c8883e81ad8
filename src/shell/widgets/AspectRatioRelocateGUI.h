// Moves its element towards the middle of slim screens, which show more of the world above and below.
#pragma once

#include "engine/Scene.h"

class AspectRatioRelocateGUI final : public Component {
 public:
  void OnCreate() override;
};
