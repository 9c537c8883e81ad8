// From the level's windows into the real stores and back again, with a server behind them.
#include "../store/Shopper.h"
#include "board/LevelScreen.h"
#include "data/state/LevelState.h"
#include "data/state/ProgramState.h"
#include "level/GameGuiCoinsButton.h"

namespace {

struct ShortOfCoins : Shopper {
  static int& Moves() { return GamePotline::Instance->pot; }

  void LoseAndTryAgain() {
    BeginLevel();
    GameControl::Instance->Screen().LevelFailed(0);
    LoseAllLives();
    Tap("TabGameLevelFailed/Again");
  }
  bool BeginsAnew() {
    auto left = Ref<GameControl>(GameControl::Instance);
    return Play().Until([&] { return !left && GameControl::Instance; }, 20);
  }
};

struct WayOn {
  const char *name, *popup, *button;
  int level, moves;  // offers come from level 16 on; before it the store opens at once
};
constexpr WayOn WaysOn[] = {{"EarlyUndo", "TabGameLevelOutOfMoves", "Undo", 12, 1},
                            {"Undo", "TabGameLevelOutOfMoves", "Undo", 19, 1},
                            {"WildBrick", "TabGameLevelOutOfMoves", "Wild", 19, 1},
                            {"EarlyContinue", "TabGameLevelOutOfMoves", "Buy", 12, 5},
                            {"OlderUndo", "TabGameLevelOutOfMovesOld", "Undo", 19, 1}};

struct EveryWayOn : ShortOfCoins, testing::WithParamInterface<WayOn> {};
INSTANTIATE_TEST_SUITE_P(ShortOfCoins, EveryWayOn, testing::ValuesIn(WaysOn),
                         [](auto& info) { return info.param.name; });

// At the price that stood on the button, also when the server's settings change while he is in the store.
TEST_P(EveryWayOn, LeadsThroughTheStoreAndBackToTheBoard) {
  const WayOn& way = GetParam();
  const std::string popup = way.popup, button = popup + "/" + way.button;
  Arrive({.level = way.level});
  DismissWindows();
  Flags().nonBlockingEndFlow = !popup.ends_with("Old");
  MainManager::undo() = MainManager::wildBricks() = 0;
  RunOutOfMoves(popup);
  Coins() = 0;
  const int price = std::stoi(Play().Label(button + "/Price"));
  Tap(button);
  ASSERT_TRUE(Comes("CoinStore/Close")) << Play().Tree();
  Flags().singlePurchaseBoosters = false;
  Play().Back();
  ASSERT_TRUE(Comes(popup + "/Buy")) << Play().Tree();
  Flags().singlePurchaseBoosters = true;
  Tap(button);
  ASSERT_TRUE(Comes("CoinStore/Close")) << Play().Tree();
  RaisePrices(3);
  Flags().nonBlockingEndFlow = !Flags().nonBlockingEndFlow;
  Buy("40");
  Play().Play(4);
  EXPECT_EQ(Moves(), way.moves);
  EXPECT_EQ(Coins(), 40 - price);
  EXPECT_TRUE(MainManager::Instance->windowsList.empty());
  EXPECT_TRUE(GameControl::Instance->AcceptsTap() && game->player.Sees("SettingsButton"));
}

TEST_F(ShortOfCoins, TheBackKeyGivesNothingUpWhileTheOffersAreAskedFor) {
  Arrive({.day = Thursday});
  MainManager::wildBricks() = 0;
  MainManager::SetInfiniteLives(1);  // he would leave unasked
  RunOutOfMoves();
  for (std::string button : {"Buy", "Wild"}) {
    game->backend->Fail("/plok-inapps/public/client/events/egpOutOfCoins",
                        {.answer = server::Fault::SILENCE});
    Tap("TabGameLevelOutOfMoves/" + button);
    Play().Play(1);
    Play().Back();
    ASSERT_TRUE(Comes("CoinStore/Close", 15)) << button << Play().Tree();
    ASSERT_EQ(programState.scene, "Game") << button;
    Play().Tap("CoinStore/Close");
  }
  Tap("TabGameLevelOutOfMoves/Close");
  EXPECT_TRUE(GoesTo("Map"));
}

TEST_F(ShortOfCoins, AStoreOpenedOnTheLastThrowKeepsTheBackKey) {
  Arrive({});
  BeginLevel();
  Moves() = 1;
  ASSERT_TRUE(game->player.PlaysUntil([] { return Moves() < 1; }, 20));
  GameGuiCoinsButton::Instance->Open();
  Play().Play(6);
  Play().Back();
  EXPECT_TRUE(Comes("TabGameLevelOutOfMoves/Buy")) << Play().Tree();
  EXPECT_EQ(PlayerPrefsManager::state.dynamicLivesLost, 0);
}

TEST_F(ShortOfCoins, ABoosterAndALifeAreBoughtForTheNextTry) {
  Arrive({});
  MainManager::row() = 0;
  LoseAndTryAgain();
  Tap("RowBooster/Choose");
  Tap("CoinStore/Close");
  Tap("RowBooster/Choose");
  Buy("40");
  Tap("RowBooster/Choose");
  EXPECT_EQ(MainManager::row(), 1);

  Coins() = 0;
  Tap("TabLevelInfoPlay/PlayLeft");
  Tap("CoinStore/Close");
  Tap("TabLevelInfoPlay/PlayLeft");
  Buy("40");
  EXPECT_TRUE(Play().Until([] { return levelState.rowOn; })) << "the choice has outlasted the store";
  EXPECT_TRUE(BeginsAnew());
  EXPECT_EQ(Coins(), 30);
}

TEST_F(ShortOfCoins, LivesAreRefilledForTheNextTry) {
  Arrive({});
  Flags().useSellSingleLife = false;
  LoseAndTryAgain();
  Tap("TabLevelInfoPlay/PlayLeft");
  Tap("BuyRefill");
  Buy("40");
  EXPECT_TRUE(BeginsAnew());
  EXPECT_EQ(Coins(), 10);
}

}  // namespace
