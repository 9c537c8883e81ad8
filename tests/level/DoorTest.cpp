// The door at the end of a land: how far it is on the map, what a bonus level brought in the game.
#include <gtest/gtest.h>

#include "engine/Driver.h"
#include "framework/MessageHub.h"
#include "framework/ServiceLocator.h"
#include "game/Game.h"
#include "game/ShowScreen.h"
#include "level/GameBonusTimerAndCoins.h"
#include "level/TabDoor.h"
#include "messages/PiggyBank.h"
#include "messages/Store.h"
#include "shell/MainManager.h"

namespace {

struct DoorTest : testing::Test, Tracked {
  Driver Show(const std::string& scene, int level) {
    return Driver(
        [=](Engine& engine) {
          PrepareGame(engine, {});
          ShowScreen("Scenes/" + scene, level);
        },
        {.drawing = false});
  }
};

TEST_F(DoorTest, TellsHowManyLevelsAreWonInThisLand) {
  const struct {
    int level;  // the next one to win
    const char* label;
    float share;
  } cases[] = {{3, "2/15", 2.0f / 15}, {16, "0/15", 0}, {18, "2/15", 2.0f / 15}, {30, "14/15", 14.0f / 15}};
  for (auto& c : cases) {
    Driver play = Show("Map", c.level);
    play.Play(1.5);
    TabDoor::Instance->Open(0);
    play.Play(1);
    EXPECT_EQ(play.Label("TabDoor/BarText"), c.label);
    EXPECT_NEAR(play.Get("TabDoor/BarFill")->ActualSize().x,
                c.share * play.Get("TabDoor/Bar")->ActualSize().x, 0.01f);
    EXPECT_FALSE(play.Shows("TabDoor/PlayBonus") || play.Shows("TabDoor/ResultButton"));
    play.Tap("TabDoor/Okay");
    play.Play(1);
    EXPECT_TRUE(play.Shows("Hud/Coins")) << "the counters are back";
  }
}

TEST_F(DoorTest, CoinsAreOfferedOnceAndNoneAreNoOffer) {
  for (int coins : {0, 12}) {
    Driver play = Show("Game", 5);
    play.Play(1);
    int offered = 0, saved = 0;
    auto hub = ServiceLocator::Resolve<IMessageHub>("Game");
    hub->Subscribe<OpenCoinOfferTabMessage>(
        *this, [&](const OpenCoinOfferTabMessage& m) { offered += m.CoinAmount; });
    hub->Subscribe<PiggyBankUpdateMessage>(*this, [&](const PiggyBankUpdateMessage& m) {
      if (m.source == PiggyBankSource::BONUS_LEVEL) saved += m.coins;
    });
    const int before = MainManager::coins();
    GameBonusTimerAndCoins::Instance->coins = coins;
    GameBonusTimerAndCoins::Instance->EndTime();
    EXPECT_EQ(MainManager::coins(), before + coins) << "paid before any window shows them";
    TabDoor::Instance->Open(0.5f);
    play.Play(1.5);
    EXPECT_EQ(play.Label("TabDoor/ResultCoins"), std::to_string(coins));
    play.Tap("TabDoor/ResultButton");
    play.Back();  // too late to close it again
    EXPECT_EQ(offered, coins);
    EXPECT_EQ(saved, coins);
    EXPECT_EQ(MainManager::coins(), before + coins);
    hub->UnsubscribeAll(*this);
  }
}

}  // namespace
