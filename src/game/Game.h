// Puts the game together on a running engine.
#pragma once

#include <functional>
#include <string>

class ContainerBuilder;
class Engine;
namespace server {
class Server;
}

struct GameOptions {
  std::string language;  // of the texts, as its short name: "EN", "DE" …; empty: the player's

  // Whom the game talks to; the last that is given counts. With none of them it stays offline.
  bool online = false;  // the backend that "Config/ZkvEnvironment" names; LOCAL: a server of the game's own
  std::string server;   // the address of one that runs elsewhere
  ::server::Server* serverInProcess = nullptr;  // a test's

  bool developers = false;  // their windows and keys work, and the game's own server does what they ask

  // For PrepareGame: registers a test's twins of services, each `.Replacing()` the real one.
  std::function<void(ContainerBuilder&)> twins;
};

// Registers the services and loads the texts, so that any screen can be shown.
void PrepareGame(Engine& engine, const GameOptions& options);
// The same, then the first scene.
void StartGame(Engine& engine, const GameOptions& options);
