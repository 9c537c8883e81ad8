#include "game/Game.h"

#include "engine/Scene.h"

void PrepareGame(Engine&, const GameOptions&) {}

void StartGame(Engine& engine, const GameOptions& options) {
  PrepareGame(engine, options);
  Scenes::Load("Demo");
}
