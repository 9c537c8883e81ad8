// What others ask of the map scene. The map component implements it; found with FindLoaded<IMapStage>().
#pragma once

#include <memory>

#include "engine/Sprite.h"

struct Section;

constexpr int LevelsPerSection = 15, LevelsPerMonument = 5, MonumentsPerSection = 3;
constexpr int StarsPerMonument = 3 * LevelsPerMonument;

class IMapStage {
 public:
  virtual ~IMapStage() = default;
  virtual std::shared_ptr<const Sprite> GameBackground(Section& section) = 0;
  virtual void ShowDoorHand() = 0;  // points at the door of the player's section
};
