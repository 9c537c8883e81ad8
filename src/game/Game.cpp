#include "game/Game.h"

#include "engine/Files.h"
#include "engine/Scene.h"
#include "framework/HybridDebug.h"

void PrepareGame(Engine&, const GameOptions&) {
  HybridDebug::Start({.logFile = Files::DataFolder() + "/plok.log"});
}

void StartGame(Engine& engine, const GameOptions& options) {
  PrepareGame(engine, options);
  Scenes::Load("Demo");
}
