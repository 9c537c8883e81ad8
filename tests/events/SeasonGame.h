// A player with a name on the map, in a game whose chase and leagues begin anew every day.
#pragma once

#include <gtest/gtest.h>

#include "backend/ILoginService.h"
#include "data/DataManager.h"
#include "data/state/HatTrickState.h"
#include "data/state/ProgressState.h"
#include "data/state/SocialState.h"
#include "framework/ServiceLocator.h"
#include "play/OnlineGame.h"
#include "server/Rules.h"

class SeasonGame : public testing::Test {
 protected:
  static constexpr int Coins = 100;

  // With the chase or with the star tournament: each would open its windows over those of the other.
  void Start(int level, bool withChase, EngineOptions engine = {.drawing = false}) {
    engine.seed = 1;
    engine.utcMilliseconds = TestServer::Start;
    const auto rules = [withChase](TestServer& backend) {
      backend->EditRules([&](server::Rules& rules) {
        for (auto file : {"Chases", "Contests"})
          rules.Edit(file).Set("calendar", JsonValue::Object({{"every", 24}}));
        rules.Edit("Configuration")
            .Set("starTournament", JsonValue::Object({{"minLevel", withChase ? 1000 : 20}}));
        rules.Edit("Messages") = JsonValue::Array();
      });
    };
    game.emplace(OnlineGame::Setup{
        .level = level, .coins = Coins, .engine = engine, .before = rules, .chase = withChase});
    game->ToTitle();
    ServiceLocator::Resolve<ILoginService>()->UpdateUserName(socialState.userName = "Anna");
    hatTrickState.hatTrickSeen = true;
    DataManager::Instance()->SavePlayerFile();
    game->ToMap();
  }
  void Restart(double away = 0) {
    game->Restart(away);
    game->ToMap();
  }
  // The levels before this one are won, here and for the server.
  void ComeTo(int level) {
    progressState.worldLevelId = level - 1;
    progressState.worldLevelNum = level;
    DataManager::Instance()->SavePlayerFile();
    Play().Play(1);
  }

  Driver& Play() { return game->play; }
  bool Comes(const char* button, double limit = 20) {
    return Play().Until([&] { return game->player.Sees(button); }, limit);
  }
  void Tap(const char* button, double limit = 20) {
    if (!Comes(button, limit))
      throw std::runtime_error(std::string("no ") + button + "; there are:\n" + Play().Tree());
    Play().Play(0.5);  // what slides has come to rest
    Play().Tap(button);
    Play().Frames(2);
  }

  std::optional<OnlineGame> game;
};
