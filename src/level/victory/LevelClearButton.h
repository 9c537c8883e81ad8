// Lies over the board while a won level is celebrated: a tap anywhere ends the celebration early.
#pragma once

#include "engine/Component.h"

class LevelClearButton final : public Component {
 public:
  void OnCreate() override;
  void OnTouchScreen();
};
