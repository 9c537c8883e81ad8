// The door between two lands: its bonus level, or how much is missing to open it.
#pragma once

#include "engine/Scene.h"

class TabDoor : public Component {
 public:
  static inline Once<TabDoor> Instance;

  virtual void Open(float delay = 0.25f) = 0;  // reports back to the popup queue when it closes
};
