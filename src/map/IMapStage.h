// What others ask of the map scene. The map component implements it; found with FindLoaded<IMapStage>().
#pragma once

#include <memory>

#include "engine/Sprite.h"

struct Section;

class IMapStage {
 public:
  virtual ~IMapStage() = default;
  virtual void LoadSection(Section& section) = 0;  // nothing when it is there already
  virtual std::shared_ptr<const Sprite> GameBackground(Section& section) = 0;
  virtual void ShowDoorHand() = 0;  // points at the door of the player's section
};
