// A number and the objects that are shown together while a screen is in that state.
#pragma once

#include <vector>

#include "engine/Scene.h"

struct UIState {
  int stateId = 0;
  std::vector<Ref<SceneObject>> objects;
  void Bind(Fields& f) { f("id", stateId)("objects", objects); }
};
