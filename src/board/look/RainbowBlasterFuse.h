// Marks a next brick whose rainbow row or column blaster burns.
#pragma once

#include "engine/Component.h"

class RainbowBlasterFuse final : public Component {
 public:
  Ref<SceneObject> fuseObject;
};
