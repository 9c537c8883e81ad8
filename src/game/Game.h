// Puts the game together on a running engine.
#pragma once

#include <string>

class Engine;

struct GameOptions {
  std::string language;  // of the texts, as its short name: "EN", "DE" …; empty: the player's
};

// Registers the services and loads the texts, so that any screen can be shown.
void PrepareGame(Engine& engine, const GameOptions& options);
// The same, then the first scene.
void StartGame(Engine& engine, const GameOptions& options);
