// The game and its server: who starts it, and how a stepped game waits for it.
#include <gtest/gtest.h>

#include <filesystem>

#include "backend/ILoginService.h"
#include "backend/IZkvEnvironment.h"
#include "data/state/ProgressState.h"
#include "engine/Device.h"
#include "engine/Files.h"
#include "engine/Random.h"
#include "engine/Time.h"
#include "engine/Web.h"
#include "framework/IInternetConnectivity.h"
#include "framework/ServiceLocator.h"
#include "game/Game.h"
#include "game/OtherSide.h"
#include "play/OnlineGame.h"
#include "shell/MainManager.h"

namespace {

std::shared_ptr<WebRequest> Ask() {
  return WebRequest::Get(ServiceLocator::Resolve<IZkvEnvironment>()->BaseUrl() + "/social/people");
}
bool Online() { return ServiceLocator::Resolve<IInternetConnectivity>()->IsOnline(); }

TEST(OtherSideTest, TheGameStartsItsOwnServerAndReachesItPastAProxy) {
  setenv("http_proxy", "http://127.0.0.1:9", 1);
  {
    Driver play([](Engine& engine) { StartGame(engine, {.online = true}); }, {.drawing = false});
    EXPECT_TRUE(Online()) << "from the first frame on";
    auto request = Ask();
    play.Frames();
    EXPECT_EQ(request->status, 200) << request->error;
    EXPECT_TRUE(Files::Exists(Files::DataFolder() + "/server.db"));
  }
  unsetenv("http_proxy");
}

// Every other user of the machine reaches the port, and can read most files.
TEST(OtherSideTest, NobodyElseGetsAnAnswerFromTheGamesOwnServer) {
  OnlineGame game({.level = 30, .embedded = true});
  const std::string url = game.backend->Url(), secret = url.substr(url.rfind('/') + 1);
  ASSERT_EQ(secret.size(), 32u);
  game.ToMap();
  game.player.PlaysUntil([] { return false; }, 60);
  EXPECT_GT(game.backend.Heard("/pictures/").size(), 0u) << "their addresses are logged and kept";
  game.Restart();
  game.ToMap();
  EXPECT_EQ(game.backend.Stranger().Post("/social/login", Json("{'id':101}")).status, 404);
  EXPECT_EQ(game.backend.Heard("/social/login").size(), 0u);

  std::set<std::string> tellers;
  for (auto& file : std::filesystem::recursive_directory_iterator(Files::DataFolder()))
    if (Files::Read(file.path()).value_or("").find(secret) != std::string::npos) tellers.insert(file.path());
  EXPECT_EQ(tellers, std::set<std::string>());
  EXPECT_TRUE(Files::Exists(Files::DataFolder() + "/plok.log"));
}

TEST(OtherSideTest, WithoutItsServerTheGameStartsOffline) {
  Files::MakeFolder(Files::DataFolder());
  server::Store(Files::DataFolder() + "/server.db").Do("create table players(of_somebody_else)");
  Driver play([](Engine& engine) { StartGame(engine, {.online = true}); }, {.drawing = false});
  play.WaitFor("GDPR/Accept", 3);
  EXPECT_FALSE(OtherSide::Get().Environment());
  EXPECT_FALSE(Online());
}

TEST(OtherSideTest, AGameThatIsGivenAServerStartsNone) {
  TestServer shared;
  Driver play([&](Engine& engine) { StartGame(engine, {.online = true, .server = shared->Url() + "/"}); },
              {.drawing = false});
  auto request = Ask();
  ASSERT_TRUE(play.Until([&] { return request->IsDone(); }, 1e6));
  EXPECT_EQ(shared.Heard("/social/people").size(), 1u);
  EXPECT_FALSE(Files::Exists(Files::DataFolder() + "/server.db"));
}

TEST(OtherSideTest, FramesWaitForAnswersButNotForWhatASwitchHolds) {
  OnlineGame game;
  game.backend->Fail("/social/people", {.delay = 2 * server::Second});
  const double start = Time::Real();
  auto delayed = Ask();
  ASSERT_TRUE(game.play.Until([&] { return delayed->IsDone(); }));
  EXPECT_NEAR(Time::Real() - start, 2, 0.05);

  // The server still holds the one that was given up; the next is waited for all the same.
  game.backend->Fail("/social/people", {.answer = server::Fault::SILENCE});
  auto unheard = Ask();
  game.play.Play(1);
  EXPECT_FALSE(unheard->IsDone());
  unheard->Cancel();
  for (int i = 0; i < 20; i++) {
    auto next = Ask();
    game.play.Frames();
    ASSERT_TRUE(next->IsDone());
  }
}

TEST(OtherSideTest, ANewcomerSeesTheSameWithAndWithoutIt) {
  constexpr int FirstOnlineLevel = 10;  // clans and tournaments
  auto screens = [](bool online) {
    Driver play(
        [&](Engine& engine) { StartGame(engine, {.online = online}); },
        {.drawing = false, .data = Files::DataFolder() + (online ? "/online" : "/offline"), .seed = 3});
    Newcomer player(play);
    std::vector<std::string> seen;
    std::vector<std::function<bool()>> moments{[&] { return player.Sees("Title/Play"); },
                                               [&] { return player.Sees("TabNotes/Continue"); }};
    for (int level = 2; level < FirstOnlineLevel; level++)
      moments.push_back([&, level] {
        Chance() = Random(3);  // the same luck, whatever else has drawn from it
        // Where the guide insists on a chest or a booster.
        if (auto hand = play.Find("Guide/Hand")) play.Tap(hand->WorldPosition());
        if (player.Sees("MatchHelpOffer/OfferNo")) play.Tap("MatchHelpOffer/OfferNo");
        return progressState.worldLevelNum >= level && Scenes::ActiveName() == "Map";
      });
    for (auto& moment : moments) {
      EXPECT_TRUE(player.PlaysUntil(moment, 200)) << play.Tree();
      play.Play(8);
      seen.push_back(play.Tree());
    }
    EXPECT_EQ(ServiceLocator::Resolve<ILoginService>()->UserId().empty(), !online);
    return seen;
  };
  const auto offline = screens(false), online = screens(true);
  for (std::size_t i = 0; i < offline.size(); i++) EXPECT_EQ(online[i], offline[i]);
}

TEST(OtherSideTest, ALostAnswerIsLostAlsoWhereItHasNoBody) {
  OnlineGame game;
  game.backend->Fail("/runs/GLOBAL", {.answer = server::Fault::LOST});
  auto request =
      WebRequest::Send(game.backend->Url() + "/contests-api/public/v1/runs/GLOBAL",
                       {.method = "POST", .headers = {{"sessionToken", game.backend.Player("ben").session}}});
  game.play.Frames();
  EXPECT_EQ(game.backend.Heard("/runs/GLOBAL").at(0).status, 204);
  EXPECT_TRUE(request->networkError);
}

TEST(OtherSideTest, APlayerOfTheTestsOwnMakingLivesThroughDaysAndALostNetwork) {
  OnlineGame game({.level = 12, .coins = 777});
  game.ToMap();
  EXPECT_EQ(progressState.worldLevelNum, 12);
  EXPECT_EQ(MainManager::coins(), 777);
  EXPECT_EQ(game.Me().Get("/vrel-payments-service/public/page?pageTypeId=153").status, 200)
      << "offers have begun";

  game.SetNetwork(false);
  game.Restart(3 * OnlineGame::Day);
  game.ToTitle();
  EXPECT_FALSE(Online());
  EXPECT_EQ(game.backend.now, Calendar::UtcMilliseconds());
  game.SetNetwork(true);
  game.play.Frames();
  EXPECT_TRUE(Online());
  EXPECT_EQ(progressState.worldLevelNum, 12);
}

}  // namespace
