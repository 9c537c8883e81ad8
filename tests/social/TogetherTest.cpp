// Several players in one process, each with a gateway and a kit of their own, against the server on a stepped clock.
#include "engine/Device.h"
#include "engine/Driver.h"
#include "engine/Prefs.h"
#include "game/Game.h"
#include "game/OtherSide.h"
#include "play/OnlineGame.h"
#include "social/GameSparksExtensionMethods.h"
#include "social/ScriptedKit.h"
#include "social/gateway/HttpHostedKit.h"

using server::Fault, server::Hour;
using Gateway = Ref<GameSparksManager>;

#define AWAIT(condition) ASSERT_TRUE(play.Until([&] { return bool(condition); }, 200)) << #condition

namespace {

class TogetherTest : public testing::Test {
 protected:
  TogetherTest() {
    // Among themselves, unless a test wants company.
    server->EditRules(
        [](server::Rules& rules) { rules.Edit("Hosted").Edit("neighbours").Set("fillUpTo", 0); });
  }

  Gateway Connect(const std::string& name) {
    const HttpHostedKit::Setup setup{[this] { return server->Url(); }, [=] { return name; }, name};
    return NewGateway(std::make_shared<HttpHostedKit>(setup), name);
  }
  // Below level 10 a gateway joins nothing by itself.
  Gateway Arrive(const std::string& name, int level = 5) {
    const Gateway gateway = Connect(name);
    gateway->SetPlayerLevel(level);
    EXPECT_TRUE(play.Until([&] { return gateway->HasPlayerData(); }));
    EXPECT_TRUE(Outcome([&](auto done) { gateway->SetDisplayName(name, done); }));
    return gateway;
  }
  bool Outcome(const std::function<void(Callback<bool>)>& request) {
    auto outcome = std::make_shared<std::optional<bool>>();
    request({Always, [=](bool success) { *outcome = success; }});
    EXPECT_TRUE(play.Until([&] { return outcome->has_value(); }, 60)) << "every request has an end";
    return outcome->value_or(false);
  }
  JoinClanResponse Join(Gateway who, const std::string& clan) {
    auto response = JoinClanResponse::None;
    Outcome([&](auto done) {
      who->JoinClan(clan, {Always, [&, done](JoinClanResponse told, bool success) {
                             response = told;
                             done(success);
                           }});
    });
    return response;
  }
  void Unite(Gateway master, Gateway member) {
    EXPECT_TRUE(Outcome([&](auto done) { master->CreateClan("Ours", done); }));
    EXPECT_EQ(Join(member, master->ClanId()), JoinClanResponse::Joined);
  }
  ChatMessages Chat(Gateway who, ChatMessageType type) {
    ChatMessages lines;
    Outcome([&](auto done) {
      who->GetClanChat({Always, [&, done](const ChatMessages& all, bool success) {
                          lines = all;
                          done(success);
                        }});
    });
    std::erase_if(lines, [&](auto& line) { return line->type != type; });
    return lines;
  }
  static int PointsOf(Gateway who, const ChallengeData& seenIn) {
    const auto* row = GameSparksExtensionMethods::GetById(seenIn.leaderboard, who->PlayerId());
    return row ? row->score1 : -1;
  }
  void Pass(server::Moment time) { Engine::Get().clock.utcMilliseconds += time; }

  TestServer server;
  Driver play{[this](Engine& engine) {
                engine.On(Engine::Phase::INPUT, "the server's clock",
                          [&] { server.now = engine.clock.utcMilliseconds.load(); });
                OtherSide::Get().Choose({.serverInProcess = &*server});
              },
              {.drawing = false}};
};

}  // namespace

TEST_F(TogetherTest, ATournamentFromTheJoinToTheLeague) {
  const Gateway anna = Arrive("anna", 12), ben = Arrive("ben", 12);
  const auto hers = anna->Tournament(), his = ben->Tournament();
  AWAIT(hers->IsVisible() && his->IsVisible());
  EXPECT_EQ(hers->id, his->id);

  anna->PostToAllChallenges(500);
  EXPECT_EQ(hers->rank, 1) << "shown before the backend has it";
  ben->PostToAllChallenges(1);
  AWAIT(PointsOf(anna, *his) == 500 && PointsOf(ben, *hers) == 1);
  EXPECT_FALSE(Outcome([&](auto done) {
    anna->FinishTournament({Always, [=](int, bool ok) { done(ok); }});
  }));

  Pass(49 * Hour);
  AWAIT(hers->state == ChallengeState::COMPLETE && his->state == ChallengeState::COMPLETE);
  ASSERT_EQ(hers->leaderboard.size(), 2u + 14 + 5) << "they, the neighbours and the device's own opponents";
  for (auto& row : hers->leaderboard) {
    const auto* same = GameSparksExtensionMethods::GetById(his->leaderboard, row.id);
    ASSERT_TRUE(same);
    EXPECT_EQ(std::pair(same->name, same->score1), std::pair(row.name, row.score1));
  }

  const std::string first = hers->id;
  std::vector<int> ranks;
  for (auto who : {anna, ben})
    who->FinishTournament({Always, [&](int rank, bool) { ranks.push_back(rank); }});
  AWAIT(ranks.size() == 2 && anna->LeagueIndex() == 1);
  std::ranges::sort(ranks);
  EXPECT_EQ(ranks, (std::vector{1, 21}));
  AWAIT(hers->IsRunning() && his->IsRunning());
  EXPECT_EQ(ben->LeagueIndex(), 0);
  EXPECT_NE(hers->id, first);
  EXPECT_NE(hers->id, his->id) << "each in their league";

  Destroy(anna->Owner());
  Prefs::DeleteKey("annaLEAGUE");
  EXPECT_EQ(Arrive("anna", 12)->League().NameKey(), "TOURNAMENT_BRONZE");
}

TEST_F(TogetherTest, PointsWonOfflineArePostedOnReturn) {
  Gateway anna = Arrive("anna", 12);
  const Gateway ben = Arrive("ben", 12);
  Unite(anna, ben);
  auto playsAll = [](Gateway who) {
    const ClanRef clan = who->ClanData();
    return who->Tournament()->IsRunning() && clan->clanTask->IsRunning() &&
           clan->linkedTournament->IsRunning();
  };
  AWAIT(playsAll(anna) && playsAll(ben));
  play.Play(3);

  Device::PretendNetwork(Reachability::NONE);
  AWAIT(!anna->IsConnected());
  anna->PostToAllChallenges(2);
  anna->PostToAllChallenges(3);
  Destroy(anna->Owner());  // she closes the game
  play.Play(10);
  Device::PretendNetwork(Reachability::LOCAL);
  anna = Arrive("anna", 12);

  AWAIT(PointsOf(anna, *ben->Tournament()) == 5 && ben->ClanData()->clanTask->score == 5);
  AWAIT(PointsOf(anna, *ben->ClanData()->linkedTournament) == 5);
  AWAIT(!anna->LastClanTournament().empty());
  ben->GetClanTournament();
  play.Play(1);
  EXPECT_EQ(ben->ClanData()->clanTournament->score, 5);
  anna->GetPlayerData();
  play.Play(1);
  EXPECT_EQ(anna->Tournament()->score, 5) << "and only once";
}

TEST_F(TogetherTest, OneAsksForLivesAndTheOtherGives) {
  Gateway anna = Arrive("anna");
  const Gateway ben = Arrive("ben");
  Unite(anna, ben);
  ASSERT_TRUE(Outcome([&](auto done) { anna->RequestLives(done); }));
  EXPECT_NEAR(double(anna->NextRequest() - anna->ServerTime()), 4 * Hour, 1000);
  AWAIT(ben->ActionMessageCount() == 1);
  EXPECT_FALSE(Chat(anna, ChatMessageType::ResourceRequest).at(0)->canUse);

  auto give = [&] {
    const auto request = Chat(ben, ChatMessageType::ResourceRequest).at(0);
    return Outcome(
        [&](auto done) { ben->DonateLife(request->targetId, request->id, request->extraId, done); });
  };
  EXPECT_TRUE(give());
  AWAIT(anna->GetDonatedResources("LIVES") == 1);

  Destroy(anna->Owner());
  EXPECT_TRUE(give());
  EXPECT_FALSE(give()) << "two from one donor";
  const auto request = Chat(ben, ChatMessageType::ResourceRequest).at(0);
  EXPECT_EQ(request->value2, 2);
  EXPECT_FALSE(request->canUse);

  anna = Arrive("anna");
  play.Play(1);
  EXPECT_EQ(anna->GetDonatedResources("LIVES"), 2) << "the second has waited for her";
  EXPECT_EQ(ben->GetDonatedResources("LIVES"), 0);

  // Her next request takes the place of the first, for everybody.
  Pass(5 * Hour);
  ASSERT_TRUE(Outcome([&](auto done) { anna->RequestLives(done); }));
  play.Play(1);
  ben->ForceRefreshChat();
  ASSERT_EQ(Chat(ben, ChatMessageType::ResourceRequest).size(), 1u);
  EXPECT_TRUE(give());
}

TEST_F(TogetherTest, TwoMembersReachAClanTask) {
  const Gateway anna = Arrive("anna", 12), ben = Arrive("ben", 12);
  Unite(anna, ben);
  AWAIT(anna->ClanData()->clanTask->IsRunning() && ben->ClanData()->clanTask->IsRunning());
  const auto task = ben->ClanData()->clanTask;  // as a screen holds it
  std::string completed;
  ben->OnTaskComplete.Add(Always, [&](const std::string& id) { completed = id; });

  const Gateway late = Arrive("cleo", 12);
  Join(late, anna->ClanId());
  AWAIT(late->ClanData()->clanTask->IsRunning());
  late->PostToAllChallenges(1000);
  anna->PostToAllChallenges(150);
  AWAIT(task->score == 150);
  ben->PostToAllChallenges(100);
  AWAIT(completed == task->id && ben->LastClanTask() == task->id);
  EXPECT_EQ(task->state, ChallengeState::COMPLETE);
  EXPECT_EQ(late->LastClanTask(), "");

  // Her claim lets the next one begin, in which he plays too; his own end is still there to be seen.
  EXPECT_TRUE(Outcome([&](auto done) { anna->ConsumeClanTaskReward(done); }));
  AWAIT(ben->ClanData()->clanTask->IsRunning());
  EXPECT_EQ(ben->ClanData()->clanTask->members.size(), 3u);
  int score = 0;
  ben->GetChallengeById<ClanTaskData>(ben->LastClanTask(),
                                      {Always, [&](auto old, bool, bool) { score = old->score; }});
  AWAIT(score == 250);
}

TEST_F(TogetherTest, AskingToJoinAndBeingThrownOut) {
  const Gateway anna = Arrive("anna"), ben = Arrive("ben"), cleo = Arrive("cl_eo");
  ASSERT_TRUE(Outcome([&](auto done) { anna->CreateClan("Ours", "", "", false, 0, done); }));
  EXPECT_EQ(Join(ben, anna->ClanId()), JoinClanResponse::Pending);
  EXPECT_EQ(Join(ben, anna->ClanId()), JoinClanResponse::AlreadyPending);
  EXPECT_EQ(Join(cleo, anna->ClanId()), JoinClanResponse::Pending);
  EXPECT_FALSE(ben->HasClan());
  AWAIT(anna->ActionMessageCount() == 2);

  for (auto& asking : Chat(anna, ChatMessageType::JoinRequest)) {
    const bool welcome = asking->targetName == "ben";
    EXPECT_TRUE(Outcome(
        [&](auto done) { anna->ProcessJoinClanRequest(asking->targetId, welcome, asking->id, done); }));
  }
  AWAIT(ben->HasClanData() && anna->ActionMessageCount() == 0);
  EXPECT_FALSE(cleo->HasClan());
  EXPECT_EQ(anna->ClanData()->memberCount, 2);

  ben->SendClanChat("#ACT#ACTION:ION:KICKED_anna");
  play.Play(1);
  EXPECT_EQ(Chat(anna, ChatMessageType::BasicMessage).at(0)->message, "KICKED_anna");

  const ClanRef page = ben->ClanData();
  int told = 0;
  ben->OnClanChanged.Add(Always, [&] { told++; });
  EXPECT_TRUE(Outcome([&](auto done) { anna->KickFromClan(ben->PlayerId(), done); }));
  AWAIT(!ben->HasClan());
  EXPECT_EQ(told, 1);
  EXPECT_EQ(page->name, "Ours") << "what a screen holds stays whole";
  EXPECT_EQ(Join(ben, anna->ClanId()), JoinClanResponse::TemporarilyBanned);
}

TEST_F(TogetherTest, AnswersThatAreLateCutOrMissingCountOnce) {
  const Gateway anna = Arrive("anna", 12), ben = Arrive("ben", 12);
  AWAIT(anna->Tournament()->IsRunning() && ben->Tournament()->IsRunning());
  Destroy(ben->Owner());  // from here on every request is hers
  const Fault faults[] = {{.answer = Fault::LOST}, {.answer = Fault::HALF},     {.late = 12'000},
                          {.delay = 12'000},       {.answer = Fault::SILENCE},  {.status = 503},
                          {.status = 401},         {.status = 503, .times = 2}, {.status = 200, .body = 7}};
  int total = 0;
  for (const Fault& fault : faults) {
    SCOPED_TRACE(total);
    server->Fail("/hosted/LogEvent", fault);
    Outcome([&](auto done) { anna->PostToTournament(1, done); });
    total++;
    play.Play(15);
    server->Mend();
    AWAIT(anna->IsConnected());
    for (int reads = 0; reads < 2; reads++) {
      anna->GetTournament();
      play.Play(0.2);
    }
    EXPECT_EQ(anna->Tournament()->score, total);
  }
}

TEST_F(TogetherTest, AGiftWhoseMessageIsLostOrDoubledCountsOnce) {
  const Gateway anna = Arrive("anna"), ben = Arrive("ben");
  Unite(anna, ben);
  anna->RequestLives();
  AWAIT(ben->ActionMessageCount() == 1);
  const std::string request = Chat(ben, ChatMessageType::ResourceRequest).at(0)->targetId;
  // The polls that follow the waiting ones lose their answers, and the gift's own answer is lost too.
  play.Play(5);
  server->Fail("/hosted/messages", {.answer = Fault::LOST, .times = 2});
  play.Play(20);
  server->Fail("/hosted/LogEvent", {.answer = Fault::LOST});
  ben->DonateLife(request);
  play.Play(30);
  EXPECT_TRUE(anna->IsConnected() && ben->IsConnected());
  EXPECT_EQ(anna->GetDonatedResources("LIVES"), 1);
}

TEST_F(TogetherTest, AFailedLoginIsMadeUpFor) {
  server->Fail("DeviceAuthentication", {.status = 200, .body = Json("{'errors':{'error':'BUSY'}}")});
  server->Fail("LogEvent", {.status = 200, .body = Json("{'errors':{'error':'BUSY'}}")});
  const Gateway anna = Connect("anna");
  AWAIT(anna->HasPlayerData());
  EXPECT_EQ(server.Heard("DeviceAuthentication").size(), 2u);

  LeaderboardRows rows;
  anna->GetGlobalLeaderboard({Always, [&](const LeaderboardRows& read, bool) { rows = read; }});
  AWAIT(rows.size() == 50) << ": the plain read, for she has no row yet";
  anna->PostToGlobalLeaderboard(3, 1, 7);
  anna->GetCountryLeaderboard({Always, [&](const LeaderboardRows& read, bool) { rows = read; }});
  AWAIT(rows.size() == 21);
  EXPECT_EQ(GameSparksExtensionMethods::GetMyScore(rows), 3);
}

TEST(TogetherInTheGameTest, ANewcomerIsLeftAlone) {
  OnlineGame game({.level = 10});
  game.ToMap();
  EXPECT_FALSE(GameSparksManager::Instance());
  EXPECT_TRUE(game.backend.Heard("/hosted/").empty());
}

TEST(TogetherInTheGameTest, APlayerWhoIsFarEnoughRacesAndGetsLivesFromAClan) {
  OnlineGame game({.level = 11});
  Driver& play = game.play;
  game.ToMap();
  Gateway gateway = GameSparksManager::Instance();
  AWAIT(gateway->Tournament()->IsVisible());
  EXPECT_EQ(gateway->PlayerId(), std::to_string(game.Me().id)) << "one id at both backends";

  gateway->ListClans(
      {Always, [=](const std::vector<ClanRef>& clans, bool) { gateway->JoinClan(clans.at(0)->id); }});
  AWAIT(gateway->HasClanData());
  gateway->RequestLives();
  play.Play(1);
  game.Restart(6 * OnlineGame::Hour);
  game.ToTitle();
  gateway = GameSparksManager::Instance();
  AWAIT(gateway->GetDonatedResources("LIVES") == 5);
  EXPECT_EQ(gateway->Score(), 10) << "the level was posted";
}
