// The title screen: logo, mascot, switches and the play button.
#pragma once

#include "engine/Scene.h"

class Title final : public Component {
 public:
  static inline Once<Title> Instance;
  void OnCreate() override { Instance.Claim(*this); }
};
