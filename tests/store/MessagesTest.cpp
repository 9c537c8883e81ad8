// What the server sends into the game: messages, offers on the map, and commands. Goods come once, whatever is lost.
#include "../Recorded.h"
#include "Shopper.h"
#include "engine/Device.h"
#include "server/Bonuses.h"
#include "store/ICommandExecutor.h"
#include "store/inapp/InAppMessage.h"

namespace {

constexpr int EachTime = server::Fault::Always;

struct InApps : Shopper {
  static std::function<void(TestServer&)> Sends(std::string messages) {
    return [messages](TestServer& server) {
      server->EditRules([&](server::Rules& rules) { rules.Edit("Messages") = Json(messages); });
    };
  }
};

TEST_F(InApps, AGiftIsGivenOnceEvenWhenTheServerDoesNotHearOfIt) {
  Arrive({.day = Monday});
  game->backend->Fail("/viewed", {.status = 503, .times = EachTime});
  ASSERT_TRUE(Comes("InApp/Ok"));
  Look("message-gift");
  Play().Tap("InApp/Ok");
  EXPECT_EQ(Coins(), 10);
  Restart();
  EXPECT_FALSE(Comes("InApp/Ok", 3));
  game->backend->Mend();
  Restart();
  EXPECT_EQ(game->Me().Get("/plok-inapps/public/client/events/map").body.Size(), 0u) << "it has heard now";
  Restart();
  EXPECT_FALSE(Comes("InApp/Ok", 3));
  EXPECT_EQ(Coins(), 10);
}

TEST_F(InApps, ComeByPriorityAndOpenOnlyWebLinks) {
  Arrive({.before = Sends(R"([
    {'number': 2, 'trigger': 'map', 'type': 'Pop Up', 'actionType': 5, 'actionData': 'https://example.org/news'},
    {'number': 1, 'trigger': 'map', 'type': 'Pop Up', 'actionType': 5, 'actionData': 'mailto:a@example.org', 'image': 'gift'},
    {'number': 3, 'trigger': 'map', 'type': 'Pop Up', 'actionType': 0, 'image': 'missing'}])")});
  Tap("InApp/Ok");
  EXPECT_EQ(Device::LastOpenedUrl(), "");
  Play().Play(0.5);
  Tap("InApp/Ok");
  EXPECT_EQ(Device::LastOpenedUrl(), "https://example.org/news");
  EXPECT_TRUE(Comes("Hud/Coins/Tap")) << "the one without its picture doesn't come";
  EXPECT_EQ(game->backend.Heard("/viewed").back().body, Json("{'inAppIds': [1, 2]}"));
}

TEST_F(InApps, AnOfferForCoinsIsBoughtAfterTheWayThroughTheStore) {
  Arrive(
      {.before = Sends(R"([{'number': 1, 'trigger': 'map', 'type': 'Soft Currency Purchase', 'actionType': 0,
                               'coinCost': 50, 'goods': {'row': 2}, 'image': 'blasters'}])")});
  MainManager::row() = 0;
  Tap("InApp/Ok");
  Buy("130");
  EXPECT_TRUE(Comes("Hud/Coins/Tap"));
  EXPECT_EQ(Coins(), 80);
  EXPECT_EQ(MainManager::row(), 2);
}

TEST_F(InApps, OffersOnTheMapSellForCoinsAndForMoney) {
  Arrive({.level = 27, .coins = 60});
  DismissWindows();
  MainManager::star() = 0;
  auto icons = Play().Get("Hud/Offers")->GetAllInChildren<Button>();
  ASSERT_EQ(icons.size(), 3u) << "the piggy bank and two offers";
  Play().Tap(icons[1]->Owner()->WorldPosition());
  ASSERT_TRUE(Comes("InApp/Ok"));
  Look("message-blasters");
  Play().Tap("InApp/Ok");
  EXPECT_EQ(Coins(), 10);
  EXPECT_EQ(MainManager::star(), 2);

  ASSERT_TRUE(Comes("Hud/Coins/Tap"));
  Play().Tap(icons[2]->Owner()->WorldPosition());
  Tap("InApp/Ok");
  Tap("PaymentSheet/Pay");
  EXPECT_TRUE(Comes("Hud/Coins/Tap"));
  EXPECT_GT(mainState.livesInfiniteRemainingTime, 23 * 3600);
}

TEST_F(InApps, ABeginnerIsLeftAloneAndHisLivesStoreComesBack) {
  Arrive(
      {.level = 5,
       .before = Sends(R"([{'number': 1, 'trigger': 'egpOutOfCoins', 'type': 'Pop Up', 'actionType': 0}])")});
  if (Comes("TabLevelInfoPlay/Close", 2)) Play().Back();
  Tap("Hud/Lives/Tap");
  Tap("BuyUnlimited");
  EXPECT_TRUE(Comes("BuyUnlimited"));
  EXPECT_FALSE(PopupManager::IsOpen(PopupName::InApp));
}

TEST_F(InApps, AnAnswerThatIsNoListDoesNotKeepTheStoreShut) {
  Arrive({});
  game->backend->Fail("/events/egpOutOfCoins", {.status = 404});
  Tap("Hud/Lives/Tap");
  Tap("BuyUnlimited");
  EXPECT_TRUE(Comes("CoinStore/Close"));
}

TEST_F(InApps, UnusableOnesAreKnown) {
  Arrive({});
  MainManager::wildBricks() = -1;
  const std::string coins = "'bonus': [{'skuId': 0, 'skuData': {'amount': 5}}]";
  const std::tuple<std::string, std::string, bool> cases[] = {
      {"Pop Up", "'actionType': 0", true},
      {"Pop Up", "'actionType': 4", false},
      {"Pop Up", "'actionType': 800", false},
      {"Pop Up", "'actionType': 5, 'actionData': null", false},
      {"Pop Up", "'actionType': 7, " + coins, true},
      {"Pop Up", "'actionType': 7, 'bonus': [{'skuId': 9, 'skuData': {'amount': 5}}]", false},
      {"Pop Up", "'actionType': 7, 'bonus': [{'skuId': 0, 'skuData': {'amount': 0}}]", false},
      {"Pop Up", "'actionType': 7, 'bonus': [{'skuId': 4400006, 'skuData': {'amount': 1}}]", false},
      {"Soft Currency Purchase", "'coinCost': 5, " + coins, true},
      {"Soft Currency Purchase", "'coinCost': 0, " + coins, false},
      {"Soft Currency Purchase", "'coinCost': 5", false}};
  for (auto& [type, configuration, valid] : cases) {
    InAppMessage message;
    ASSERT_TRUE(FromJson(
        Json("{'expiration': 1, 'data': {'type': '" + type + "', 'configuration': {" + configuration + "}}}"),
        message));
    EXPECT_EQ(message.IsValid(), valid) << configuration;
  }
}

struct ServerCommands : Shopper {
  void Give(std::initializer_list<std::pair<const char*, int>> commands) {
    const server::Id me = game->Me().id;
    game->backend->Do([&](server::Call& c) {
      for (auto [name, amount] : commands) server::GiveCommand(c, me, name, amount);
    });
  }
  void Fetch() {
    ServiceLocator::Resolve<ICommandExecutor>()->Init();
    ServiceLocator::Resolve<ICommandExecutor>()->Init();  // two logins in a row
    Play().Play(12);
  }
};

TEST_F(ServerCommands, AreConfirmedThenCarriedOutAndReportedAsOne) {
  Arrive({});
  Recorded recorded;
  MainManager::SetLives(-3);
  Give({{"AddCoins", 100},
        {"77", 1},
        {"AddCoins", 50},
        {"AddRowBoosts", 2},
        {"AddStarBoosts", 0},
        {"SetLives", 4}});
  Fetch();
  EXPECT_EQ(Coins(), 150);
  EXPECT_EQ(mainState.lives, 4);
  EXPECT_EQ(recorded.Rewards(), (Recorded::Gifts{{"Commands", {.coins = 150, .row = 2, .life = 2}}}));
  EXPECT_EQ(game->backend.Heard("POST /plok-user-service/public/commands").back().body["commands"].Size(),
            5u);
}

TEST_F(ServerCommands, AreGrantedOnceWhateverBecomesOfTheConfirmation) {
  Arrive({});
  const server::Fault faults[] = {{.answer = server::Fault::LOST, .times = EachTime},
                                  {.status = 503, .times = EachTime},
                                  {.status = 400, .times = EachTime}};
  for (int owed = 0; auto& fault : faults) {
    Give({{"AddCoins", 100}});
    game->backend->Fail("POST /plok-user-service/public/commands", fault);
    Fetch();
    EXPECT_EQ(Coins(), owed) << "not before the server is known to have taken it";
    game->backend->Mend();
    Restart();
    Fetch();
    EXPECT_EQ(Coins(), owed += 100);
  }
}

TEST_F(ServerCommands, AResetBeginsTheGameAnew) {
  Arrive({.coins = 70});
  Give({{"ResetPlayer", 0}, {"AddCoins", 5}});
  Fetch();
  EXPECT_EQ(mainState.worldLevelNum, 1);
  EXPECT_EQ(Coins(), 5);
  EXPECT_EQ(Scenes::ActiveName(), "Map");
}

}  // namespace
