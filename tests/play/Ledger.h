// Counts the player's coins a second time, by what the game tells of them: every change must have its reward or
// its payment, in the same frame. It goes on through restarts, kills and changes of account, and remembers what
// each player had. A difference fails the test.
//   Ledger ledger;
//   OnlineGame game{ledger.Follow({.level = 20})};
#pragma once

#include <map>
#include <optional>
#include <string>

#include "Recorded.h"
#include "engine/Callback.h"
#include "play/OnlineGame.h"

class Ledger : public Tracked {
 public:
  OnlineGame::Setup Follow(OnlineGame::Setup setup);
  void Look();  // each frame does; before a game ends, what came since
  bool HasNews() const { return !news.empty(); }
  std::string News();  // what brought or took coins since this was last asked: " PIGGY_BANK +30"

  // The coins of the server's gifts that have arrived.
  int GiftsOf(const std::string& player) const;

 private:
  struct Book {
    std::optional<int> coins;  // that he must have; none before he has played
    int gifts = 0;
  };
  void Open(Engine& engine);
  void ReadReports();
  void ReadPayments();
  void Listen();
  void Note(const std::string& reason, int coins);
  int BeginsWith() const;

  std::optional<Recorded> recorded;
  std::map<std::string, Book> books;
  std::map<std::string, int> payments;  // paid and not yet delivered
  std::string last, news, story;        // `last`: who played
  int due = 0;                          // told of, and not yet compared
  bool listens = false, loggedOut = false;
};
