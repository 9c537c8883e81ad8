// Whether this run is a developer's: `plok --developers`. Every window, key and short cut that a player must
// not have asks here. Nothing that is stored, downloaded or tapped turns it on.
#pragma once

#include <string>
#include <string_view>

#include "engine/Ref.h"

class SceneObject;

class DeveloperMode {
 public:
  static void TurnOn(std::string testScene, Ref<SceneObject> desk);  // until the game ends

  static bool IsOn();
  static bool KeyPressed(std::string_view key);  // in this frame, by a developer
  static bool InTestScene();                     // where clans cost nothing; players have no such scene
  static Ref<SceneObject> Desk();                // holds the windows, over every scene; none for players
};
