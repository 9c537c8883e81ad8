// Puts the game together on a running engine; main.cpp, tests and tools all begin here. The scenes follow one
// another so: "Launch" (Launch.h) builds the services (PlokServiceLocatorProvider.h) and waits for the
// player's data; "Home" has the consents and the title; from then on the curtain changes between "Map" and
// "Game".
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

  // A test's twins of services: `builder.RegisterInstance(twin).As<IAdsManager>().Replacing();`
  std::function<void(ContainerBuilder&)> twins;
};

// The services, the settings and the texts, and no scene: any screen can be shown by itself.
void PrepareGame(Engine& engine, const GameOptions& options);
// The game as a player starts it.
void StartGame(Engine& engine, const GameOptions& options);
