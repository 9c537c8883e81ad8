// The whole game against a server in the test's process, both on the game's stepped clock. A frame ends only
// when every answer is there that no fault switch holds back, so a test never waits for real time.
//
//   OnlineGame game({.level = 20, .coins = 500});
//   game.ToMap();
//   game.backend->Fail("/bonus/collect", {.answer = server::Fault::LOST});
//   game.play.Tap("…");
//   game.Restart(2 * OnlineGame::Day);
//   EXPECT_EQ(game.backend.Heard("/bonus/collect").size(), 2u);
//
// At each restart and at the end, all that the player's records hold in memory must be on the disk.
//
// Other players send plain requests: game.backend.Player("ben").Post(…). What the maker would do for a player
// is done in a transaction: game.backend->Do([&](server::Call& c) { … }); his offers are changed by
// EditRules.
#pragma once

#include "engine/Driver.h"
#include "game/SelfPlay.h"
#include "server/TestServer.h"

class ContainerBuilder;

class OnlineGame {
 public:
  static constexpr double Hour = 3600, Day = 24 * Hour;  // in seconds, as all times here

  struct Setup {
    int level = 1;  // the player has come so far: the levels before it are won, and the server knows it
    std::optional<int> coins;
    bool consents = true;  // given: the privacy questions don't come
    bool network = true;
    bool developers = false;      // the server runs for them
    bool embedded = false;        // the server is the game's own, as on a player's machine
    bool developerTools = false;  // the game does
    EngineOptions engine{.drawing = false};
    std::function<void(TestServer&)> before;       // fault switches and rules for the very first requests
    std::function<void(Engine&)> atEachStart;      // before the game reads its files
    std::function<void(ContainerBuilder&)> twins;  // as in GameOptions; asked at each start
    bool dailyGift = false;  // else it is taken already at each start: no calendar comes
    bool chase = false;      // else the server's is for a level that nobody reaches
  };

  OnlineGame() : OnlineGame(Setup{}) {}
  explicit OnlineGame(Setup setup);  // the first scene has begun
  ~OnlineGame();

  // These throw, with what is on the screen, where the game doesn't get there.
  void ToTitle();  // its button takes taps; the login is through, or has failed
  void ToMap();    // by the title's button; the map is there, and so may be the windows that it opens

  // Ends the game and starts it anew `away` seconds later. The server and its switches stay.
  void Restart(double away = 0);
  // The same without the game's own end: what is on the disk at this moment is all that the next start finds.
  void Kill(double away = 0);
  // The player's two devices: from the first call on there is another one, which has at that moment all that this
  // one has. Play goes on there, and the game here has been killed.
  void ChangeDevice(double away = 0);
  void Skip(double seconds);  // the calendar jumps while the game runs
  // Without it the device says so, and no request gets through. Its return turns all fault switches off.
  void SetNetwork(bool there);
  Caller Me();  // for plain requests as the account that the game is logged in to

 private:
  void Start(Engine& engine);
  Setup setup;
  bool begun = false;
  std::string killed;       // a copy of its folder
  std::string otherDevice;  // the same of the one that lies idle

 public:
  TestServer backend;
  Driver play;
  Newcomer player{play};
};
