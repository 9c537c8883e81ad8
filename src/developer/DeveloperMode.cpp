#include "developer/DeveloperMode.h"

#include "engine/Keys.h"
#include "engine/Scene.h"
#include "framework/PerGame.h"

namespace {
struct {
  bool on = false;
  std::string testScene;
  Ref<SceneObject> desk;
} state;
const PerGame renewed(state);
}  // namespace

void DeveloperMode::TurnOn(std::string testScene, Ref<SceneObject> desk) {
  state = {.on = true, .testScene = std::move(testScene), .desk = desk};
}

bool DeveloperMode::IsOn() { return state.on; }

bool DeveloperMode::KeyPressed(std::string_view key) { return state.on && Input::KeyPressed(key); }

bool DeveloperMode::InTestScene() {
  return !state.testScene.empty() && Scenes::ActiveName() == state.testScene;
}

Ref<SceneObject> DeveloperMode::Desk() { return state.desk; }
