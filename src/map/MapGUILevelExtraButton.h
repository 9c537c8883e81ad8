// The map's button to the extra levels, for players who have won all others.
#pragma once

#include "engine/Scene.h"

class MapGUILevelExtraButton : public Component {
 public:
  static inline Once<MapGUILevelExtraButton> Instance;

  virtual void PopIn(float delay) = 0;
};
