// Several players in one process, each with a gateway and a kit of their own, against the server on a stepped
// clock.
#include "engine/Device.h"
#include "engine/Driver.h"
#include "engine/Prefs.h"
#include "game/Game.h"
#include "game/OtherSide.h"
#include "hosted/GameSparksExtensionMethods.h"
#include "hosted/ScriptedKit.h"
#include "hosted/gateway/HttpHostedKit.h"
#include "play/OnlineGame.h"
#include "shell/MainManager.h"
#include "shell/PopupManager.h"
#include "social/FriendsGame.h"

using server::Fault, server::Hour;
using Gateway = Ref<GameSparksManager>;

// Expects a local or member called play. ASSERT_TRUE returns from the function it stands in, so
// the macro fits void functions alone, and a failure inside a helper such as Win ends the helper
// while the test goes on. The condition is evaluated anew on every look, so it should reach its
// data through the gateway where the record may be replaced.
#define AWAIT(condition) ASSERT_TRUE(play.Until([&] { return bool(condition); }, 200)) << #condition

namespace {

// Drives real gateways against a server in the same process. Each name stands for a player with a
// device of their own, and the helpers turn the gateway's callbacks into plain return values by
// playing frames until the answer is there.
class TogetherTest : public testing::Test {
 protected:
  TogetherTest() {
    // Among themselves, unless a test wants company.
    server->EditRules(
        [](server::Rules& rules) { rules.Edit("Hosted").Edit("neighbours").Set("fillUpTo", 0); });
  }

  // The name does three jobs here: it is what the kit's second setting returns, the kit's third
  // setting and the gateway's prefix. Connecting again under the same name therefore continues
  // with the same player and the same stored state, which the tests use to close and reopen a
  // game.
  Gateway Connect(const std::string& name) {
    const HttpHostedKit::Setup setup{[this] { return server->Url(); }, [=] { return name; }, name};
    return NewGateway(std::make_shared<HttpHostedKit>(setup), name);
  }
  // Below level 10 a gateway joins nothing by itself.
  Gateway Arrive(const std::string& name, int level = 5) {
    // The level is set before the first frame is played, and the name only once the player data is
    // there. The checks are EXPECT, since a function that returns a value can't use ASSERT.
    const Gateway gateway = Connect(name);
    gateway->SetPlayerLevel(level);
    EXPECT_TRUE(play.Until([&] { return gateway->HasPlayerData(); }));
    EXPECT_TRUE(Outcome([&](auto done) { gateway->SetDisplayName(name, done); }));
    return gateway;
  }
  // Plays until the request has called back and gives its success. The result is shared with the
  // callback, so an answer that comes after the wait has ended still writes to living memory. No
  // answer at all counts as a failed expectation and reads as false.
  bool Outcome(const std::function<void(Callback<bool>)>& request) {
    auto outcome = std::make_shared<std::optional<bool>>();
    request({Always, [=](bool success) { *outcome = success; }});
    EXPECT_TRUE(play.Until([&] { return outcome->has_value(); }, 60)) << "every request has an end";
    return outcome->value_or(false);
  }
  // The response alone is returned, as a request that ends as Pending or as a refusal is told by
  // it and not by the flag. None is left if no answer came. The inner callback copies done,
  // because that parameter is gone once the request has been made.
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
  // A clan made with the short form of CreateClan takes a member at once, hence Joined. Tests that
  // need a Pending request use the long form with false instead.
  void Unite(Gateway master, Gateway member) {
    EXPECT_TRUE(Outcome([&](auto done) { master->CreateClan("Ours", done); }));
    EXPECT_EQ(Join(member, master->ClanId()), JoinClanResponse::Joined);
  }
  // Reads the whole chat and keeps the lines of one type in their order. Callers use at(0), which
  // throws if no such line is there, so a missing line ends the test instead of reading past the
  // end.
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
  // A player without a row gives -1, so that "not on this board" differs from a row with 0 points.
  static int PointsOf(Gateway who, const ChallengeData& seenIn) {
    const auto* row = GameSparksExtensionMethods::GetById(seenIn.leaderboard, who->PlayerId());
    return row ? row->score1 : -1;
  }
  // She wins her tournament, which is then over.
  void Win(Gateway who) {
    // The post must be answered before the clock moves, or the points would meet a tournament that
    // is over. The tournament is fetched from the gateway again for each look.
    AWAIT(who->Tournament()->IsRunning());
    ASSERT_TRUE(Outcome([&](auto done) { who->PostToTournament(5000, done); }));
    Pass(49 * Hour);
    AWAIT(who->Tournament()->state == ChallengeState::COMPLETE);
  }
  // Of the board as the backend has it.
  int ScoreRead(Gateway who) {
    for (int reads = 0; reads < 2; reads++) {  // the first lets waiting points go
      who->GetTournament();
      play.Play(0.2);
    }
    return who->Tournament()->score;
  }
  // Moves the engine's clock alone. The server follows in the next INPUT phase, so nothing on its
  // side ends or begins until a frame has been played.
  void Pass(server::Moment time) { Engine::Get().clock.utcMilliseconds += time; }

  // Declared before the driver, whose handlers refer to it: members are destroyed in reverse
  // order, so the server outlives everything that still runs in the engine.
  TestServer server;
  Driver play{[this](Engine& engine) {
                // Copying the time in the INPUT phase gives server and engine the same time for
                // the rest of the frame.
                engine.On(Engine::Phase::INPUT, "the server's clock",
                          [&] { server.now = engine.clock.utcMilliseconds.load(); });
                OtherSide::Get().Choose({.serverInProcess = &*server});
              },
              {.drawing = false}};
};

}  // namespace

// Both play at level 12, so each joins by itself, and the test follows one shared board through
// posting, the end, the claim and the split into two leagues.
TEST_F(TogetherTest, ATournamentFromTheJoinToTheLeague) {
  const Gateway anna = Arrive("anna", 12), ben = Arrive("ben", 12);
  const auto hers = anna->Tournament(), his = ben->Tournament();
  AWAIT(hers->IsVisible() && his->IsVisible());
  EXPECT_EQ(hers->id, his->id);

  anna->PostToAllChallenges(500);
  // Must come before any frame is played: no answer can have arrived yet, so the rank can only
  // stem from the gateway's own reckoning.
  EXPECT_EQ(hers->rank, 1) << "shown before the backend has it";
  ben->PostToAllChallenges(1);
  // Each one's points are looked up on the board the other holds, which proves that they went
  // through the backend and back.
  AWAIT(PointsOf(anna, *his) == 500 && PointsOf(ben, *hers) == 1);
  // A claim on a tournament that still runs has to fail, and must leave it as it was for the real
  // claim below.
  EXPECT_FALSE(Outcome([&](auto done) {
    anna->FinishTournament({Always, [=](int, bool ok) { done(ok); }});
  }));

  Pass(49 * Hour);
  AWAIT(hers->state == ChallengeState::COMPLETE && his->state == ChallengeState::COMPLETE);
  // That makes 21 rows. Anna's 500 points put her first and Ben's single point puts him last,
  // which gives the ranks 1 and 21 further down.
  ASSERT_EQ(hers->leaderboard.size(), 2u + 14 + 5) << "they, the neighbours and the device's own opponents";
  for (auto& row : hers->leaderboard) {
    const auto* same = GameSparksExtensionMethods::GetById(his->leaderboard, row.id);
    ASSERT_TRUE(same);
    EXPECT_EQ(std::pair(same->name, same->score1), std::pair(row.name, row.score1));
  }

  // A copy, since hers and his are held throughout and the same records take on the next
  // tournament after the claim.
  const std::string first = hers->id;
  std::vector<int> ranks;
  for (auto who : {anna, ben})
    who->FinishTournament({Always, [&](int rank, bool) { ranks.push_back(rank); }});
  AWAIT(ranks.size() == 2 && anna->LeagueIndex() == 1);
  // The two answers may come in either order, so the ranks are sorted before they are compared.
  std::ranges::sort(ranks);
  EXPECT_EQ(ranks, (std::vector{1, 21}));
  AWAIT(hers->IsRunning() && his->IsRunning());
  EXPECT_EQ(ben->LeagueIndex(), 0);
  EXPECT_NE(hers->id, first);
  EXPECT_NE(hers->id, his->id) << "each in their league";

  // With the game closed and the stored league deleted, the new gateway has to learn from the
  // backend that she has risen. The key is her prefix followed by LEAGUE.
  Destroy(anna->Owner());
  Prefs::DeleteKey("annaLEAGUE");
  EXPECT_EQ(Arrive("anna", 12)->League().NameKey(), "TOURNAMENT_BRONZE");
}

TEST_F(TogetherTest, PointsWonOfflineArePostedOnReturn) {
  Gateway anna = Arrive("anna", 12);
  const Gateway ben = Arrive("ben", 12);
  Unite(anna, ben);
  // One post to all challenges feeds three boards here: the player's tournament, the clan's task
  // and the tournament linked to the clan's. All must run for both players first, or a missing
  // point could simply mean that a board wasn't open.
  auto playsAll = [](Gateway who) {
    const ClanRef clan = who->ClanData();
    return who->Tournament()->IsRunning() && clan->clanTask->IsRunning() &&
           clan->linkedTournament->IsRunning();
  };
  AWAIT(playsAll(anna) && playsAll(ben));
  play.Play(3);

  // The 2 and 3 points are won without a connection and the gateway is destroyed before it
  // returns, so they can only survive in what the device has stored. Every board must later show
  // 5.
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
  // A further read of the player data gives the gateway another chance to send what it had stored.
  // If the points weren't struck off after the first time, this would show 10.
  anna->GetPlayerData();
  play.Play(1);
  EXPECT_EQ(anna->Tournament()->score, 5) << "and only once";
}

TEST_F(TogetherTest, OneAsksForLivesAndTheOtherGives) {
  Gateway anna = Arrive("anna");
  const Gateway ben = Arrive("ben");
  Unite(anna, ben);
  ASSERT_TRUE(Outcome([&](auto done) { anna->RequestLives(done); }));
  // The next request is allowed four hours after this one; the tolerance is one second, in
  // milliseconds.
  EXPECT_NEAR(double(anna->NextRequest() - anna->ServerTime()), 4 * Hour, 1000);
  AWAIT(ben->ActionMessageCount() == 1);
  EXPECT_FALSE(Chat(anna, ChatMessageType::ResourceRequest).at(0)->canUse);

  // Looks the request up in the chat each time, so that a gift uses the ids of the line as it is
  // now, also after a new request has replaced the old one.
  auto give = [&] {
    const auto request = Chat(ben, ChatMessageType::ResourceRequest).at(0);
    return Outcome(
        [&](auto done) { ben->DonateLife(request->targetId, request->id, request->extraId, done); });
  };
  EXPECT_TRUE(give());
  AWAIT(anna->GetDonatedResources("LIVES") == 1);

  // The first gift reached her while she played. The second is given while her game is closed, and
  // the third must be refused, leaving value2 at 2 and the request no longer usable for Ben.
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
  // Five hours have passed, which is more than the four she has to wait. The limit of two gifts
  // from one donor starts afresh with the new request, so Ben can give again.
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
  // Held on purpose while the clan moves on to its next task: the held record must show the end of
  // this one.
  const auto task = ben->ClanData()->clanTask;  // as a screen holds it
  std::string completed;
  ben->OnTaskComplete.Add(Always, [&](const std::string& id) { completed = id; });

  // She joins after the task has begun, so her 1000 points must not count for it. The task shows
  // 150 after Anna's post and is completed by Ben's 100, and Cleo has no finished task to look
  // back on.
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
  // The task that begins now includes Cleo, unlike the one before.
  EXPECT_EQ(ben->ClanData()->clanTask->members.size(), 3u);
  int score = 0;
  // The old task is still readable by its id, with 150 + 100 = 250 points.
  ben->GetChallengeById<ClanTaskData>(ben->LastClanTask(),
                                      {Always, [&](auto old, bool, bool) { score = old->score; }});
  AWAIT(score == 250);
}

// Follows a clan that has to be asked: two requests wait, one is accepted and one refused, and
// then the accepted member is thrown out and finds the door closed.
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

  // Taking "#ACTION:" out of this text once would join the remains to "#ACTION:KICKED_anna", a
  // command again. The removal must therefore go on until none is left, and the rest arrives as a
  // plain message.
  ben->SendClanChat("#ACT#ACTION:ION:KICKED_anna");
  play.Play(1);
  EXPECT_EQ(Chat(anna, ChatMessageType::BasicMessage).at(0)->message, "KICKED_anna");

  // Kept across the expulsion, as an open screen would do. The gateway may drop its clan but must
  // not empty the record that others still hold.
  const ClanRef page = ben->ClanData();
  int told = 0;
  ben->OnClanChanged.Add(Always, [&] { told++; });
  EXPECT_TRUE(Outcome([&](auto done) { anna->KickFromClan(ben->PlayerId(), done); }));
  AWAIT(!ben->HasClan());
  EXPECT_EQ(told, 1);
  EXPECT_EQ(page->name, "Ours") << "what a screen holds stays whole";
  EXPECT_EQ(Join(ben, anna->ClanId()), JoinClanResponse::TemporarilyBanned);
}

// One point is posted under each kind of disturbance. Whether the gateway reports success is left
// open; what counts is that the board then holds exactly one point more, neither lost nor posted
// twice.
TEST_F(TogetherTest, AnswersThatAreLateCutOrMissingCountOnce) {
  const Gateway anna = Arrive("anna", 12), ben = Arrive("ben", 12);
  AWAIT(anna->Tournament()->IsRunning() && ben->Tournament()->IsRunning());
  Destroy(ben->Owner());  // from here on every request is hers
  // The kit tries twice, so what happens twice leaves the gateway without an answer.
  const Fault faults[] = {{.answer = Fault::LOST},
                          {.answer = Fault::LOST, .times = 2},
                          {.answer = Fault::HALF},
                          {.late = 12'000},
                          {.late = 12'000, .times = 2},
                          {.delay = 12'000},
                          {.delay = 20'000, .times = 2},
                          {.answer = Fault::SILENCE},
                          {.status = 503},
                          {.status = 503, .times = 2},
                          {.status = 401},
                          {.status = 200, .body = 7},
                          {.status = 200, .body = Json("{'errors':{'BUSY':1}}")}};
  int total = 0;
  for (const Fault& fault : faults) {
    SCOPED_TRACE(total);
    server->Fail("/hosted/LogEvent", fault);
    Outcome([&](auto done) { anna->PostToTournament(1, done); });
    total++;
    // Longer than the single delays of 12 seconds, so that late answers and second attempts fall
    // into the disturbed time before the server is mended.
    play.Play(15);
    server->Mend();
    AWAIT(anna->IsConnected());
    EXPECT_EQ(ScoreRead(anna), total);
  }
}

TEST_F(TogetherTest, PointsCountOnceWheneverTheGameEnds) {
  Gateway anna = Arrive("anna", 12);
  AWAIT(anna->Tournament()->IsRunning());
  // The game ends 0, 1, 2 or 3 frames after the post, so it is cut off at different stages of
  // sending. One point is added per round and the tournament stays the same, so the score must be
  // frames + 1.
  for (int frames = 0; frames < 4; frames++) {
    anna->PostToAllChallenges(1);
    play.Frames(frames);
    Destroy(anna->Owner());
    play.Frames();
    Pass(5 * Hour);
    anna = Arrive("anna", 12);
    EXPECT_EQ(ScoreRead(anna), frames + 1);
  }
}

TEST_F(TogetherTest, APrizeAndItsLeagueComeOnceWheneverTheGameEnds) {
  Gateway anna = Arrive("anna", 12);
  for (int frames = 0; frames < 5; frames++) {
    SCOPED_TRACE(frames);
    Win(anna);
    const std::string won = anna->Tournament()->id;
    int prizes = 0;
    // Takes anna by reference, so the second call goes to the gateway that has replaced the
    // destroyed one. If the first claim was already paid, the second must add nothing; if not, it
    // must pay.
    auto claim = [&] {
      anna->FinishTournament({*anna, [&](int rank, bool success) { prizes += success && rank == 1; }});
    };
    claim();
    play.Frames(frames);
    Destroy(anna->Owner());
    anna = Arrive("anna", 12);
    play.Play(1);
    claim();
    AWAIT(anna->Tournament()->id != won);
    EXPECT_EQ(prizes, 1);
    EXPECT_EQ(anna->LeagueIndex(), frames + 1);
  }
}

// In each round the first claim is carried out at the backend but both answers are lost. The
// second claim must still pay rank 1, and then the move to the next league is disturbed in turn.
TEST_F(TogetherTest, AClaimOutlivesItsLostAnswers) {
  const Gateway anna = Arrive("anna", 12);
  const Fault lost{.answer = Fault::LOST, .times = 2}, unheard{.status = 503, .times = 2};
  const Fault refused{.status = 200, .body = Json("{'errors':{'BUSY':1}}")};
  int league = 0;
  for (const Fault& ofTheMove : {lost, unheard, refused}) {
    Win(anna);
    const std::string won = anna->Tournament()->id;
    server->Fail("/hosted/LogEvent", lost);
    EXPECT_FALSE(Outcome([&](auto done) {
      anna->FinishTournament({Always, [=](int, bool success) { done(success); }});
    }));
    AWAIT(anna->IsConnected());
    play.Play(1);

    int paid = 0;
    // The disturbance is set inside the callback, when the claim has just been answered, so that
    // it strikes the request that follows and not the claim itself.
    anna->FinishTournament({Always, [&](int rank, bool) {
                              paid = rank;
                              server->Fail("/hosted/LogEvent", ofTheMove);
                            }});
    AWAIT(anna->Tournament()->id != won) << ": the move is made up for without another tap";
    EXPECT_EQ(paid, 1);
    EXPECT_EQ(anna->LeagueIndex(), ++league);
  }
}

TEST_F(TogetherTest, ABackendThatAnswersNoRepetitionCostsNothing) {
  Gateway anna = Arrive("anna");
  // The doubled braces are literal ones for fmt. The argument {'TOO_EARLY':1} gives the body
  // {'errors':{'TOO_EARLY':1}}.
  const auto refuse = [&](const char* error) {
    server->Fail("/hosted/LogEvent", {.status = 200, .body = Json(fmt::format("{{'errors':{}}}", error))});
  };
  // The disturbance set last is used first: the first attempt loses its answer and the second
  // meets the refusal. So the gateway sees nothing but an error for work that was done, and has to
  // recognise it as success.
  const auto loseAnswerAndRefuse = [&](const char* error) {
    refuse(error);
    server->Fail("/hosted/LogEvent", {.answer = Fault::LOST});  // the first attempt's, which does the work
  };
  loseAnswerAndRefuse("{'teamType':'MAX_MEMBERSHIP_REACHED'}");
  EXPECT_TRUE(Outcome([&](auto done) { anna->CreateClan("Ours", done); }));
  const std::string clan = anna->ClanId();
  ASSERT_NE(clan, "");
  Destroy(anna->Owner());  // from here on every request is Ben's

  const Gateway ben = Arrive("ben");
  loseAnswerAndRefuse("{'teamType':'MAX_MEMBERSHIP_REACHED'}");
  EXPECT_EQ(Join(ben, clan), JoinClanResponse::Joined);
  EXPECT_EQ(ben->ClanId(), clan);
  loseAnswerAndRefuse("{'TOO_EARLY':1}");
  Outcome([&](auto done) { ben->RequestLives(done); });
  EXPECT_TRUE(play.Until([&] { return ben->NextRequest() > ben->ServerTime(); }, 5));
  play.Play(1);
  loseAnswerAndRefuse("{'NO_CLAN_DATA':1}");
  EXPECT_TRUE(Outcome([&](auto done) { ben->LeaveClan(done); }));
  EXPECT_FALSE(ben->HasClan());

  // Reaching level 12 makes the gateway join a tournament by itself, and the repeated attempt is
  // told JOINED. The id must appear all the same.
  loseAnswerAndRefuse("{'JOINED':1}");
  ben->SetPlayerLevel(12);
  EXPECT_TRUE(play.Until([&] { return !ben->Tournament()->id.empty(); }, 20));
  // Gives the rank that was paid, or 0 if the claim failed.
  const auto claim = [&] {
    int paid = 0;
    Outcome([&](auto done) {
      ben->FinishTournament({Always, [&, done](int rank, bool success) {
                               paid = success ? rank : 0;
                               done(success);
                             }});
    });
    return paid;
  };
  for (int league : {1, 2}) {
    Win(ben);
    const std::string won = ben->Tournament()->id;
    if (league == 1) {
      loseAnswerAndRefuse("{'FINISHED':1}");
    } else {  // both answers are lost, and the next claim comes after a new login
      server->Fail("/hosted/LogEvent", {.answer = Fault::LOST, .times = 2});
      EXPECT_EQ(claim(), 0);
      AWAIT(ben->IsConnected());
      play.Play(1);
      // Here the very first attempt of the new claim is refused, as the work was done before the
      // login. The gateway must still pay out the rank.
      refuse("{'FINISHED':1}");
    }
    EXPECT_EQ(claim(), 1);
    AWAIT(ben->Tournament()->id != won);
    EXPECT_EQ(ben->LeagueIndex(), league);
  }
}

TEST_F(TogetherTest, AnotherPlayerOnTheDeviceGetsNeitherPointsNorPrize) {
  // Only the name the kit logs in with changes; the device and the prefix remain Anna's. The new
  // player thus finds everything the former one has stored.
  auto becomes = [&](Gateway former, const std::string& name) {
    Destroy(former->Owner());
    const HttpHostedKit::Setup setup{[this] { return server->Url(); }, [=] { return name; }, "anna"};
    const Gateway next = NewGateway(std::make_shared<HttpHostedKit>(setup), "anna");
    EXPECT_TRUE(play.Until([&] { return next->HasPlayerData(); }));
    return next;
  };
  const Gateway anna = Arrive("anna", 12);
  AWAIT(anna->Tournament()->IsRunning());
  const std::string race = anna->Tournament()->id;
  anna->CreateClan("Hers");
  play.Play(3);
  // Ben takes over before another frame is played, so the 7 points may still lie on the device.
  // That he is in the same tournament, as checked below, makes his score of 0 meaningful: they
  // could have been posted there.
  anna->PostToAllChallenges(7);

  const Gateway ben = becomes(anna, "ben");
  AWAIT(ben->Tournament()->IsRunning());
  ASSERT_EQ(ben->Tournament()->id, race);
  EXPECT_EQ(ScoreRead(ben), 0);
  EXPECT_FALSE(ben->HasClan());

  // That he was paid doesn't cost her the prize of the same tournament.
  ben->PostToAllChallenges(4000);
  play.Play(1);
  Gateway back = becomes(ben, "anna");
  Win(back);
  // Win has given Anna 5000 points against Ben's 4000, hence the places. Both claim the same
  // tournament on one device, Ben first, and each must be paid their own place.
  for (auto [name, place] : {std::pair("ben", 2), {"anna", 1}}) {
    back = becomes(back, name);
    play.Play(1);
    int paid = -1;
    back->FinishTournament({Always, [&](int rank, bool) { paid = rank; }});
    AWAIT(paid >= 0);
    EXPECT_EQ(paid, place);
  }
}

TEST_F(TogetherTest, NamesOfEveryKindArriveWhole) {
  const Gateway anna = Arrive("anna"), ben = Arrive("ben");
  ASSERT_TRUE(Outcome([&](auto done) { anna->CreateClan("Ours", "", "", false, 0, done); }));
  const struct {
    // How the name looks inside a chat command, by default as typed. The last two entries differ:
    // underscores and line breaks become spaces, and the invalid byte \xff becomes the replacement
    // character. A name full of underscores, such as a_1_LIVES_99_, could otherwise be taken for
    // further fields of the command.
    std::string typed, inCommands = typed;
  } names[] = {{"Zoë Ünal ß"},
               {"Яна مرحبا 猫 고양이"},
               {"👩‍👩‍👧 e\u0301 \u202Eevil"},
               {"<b>\"x\\ {0} %s XXX"},
               {"'; drop table players; --"},
               {"NONE"},
               {"#ACTION"},
               {"a_1_LIVES_99_", "a 1 LIVES 99 "},
               {"two\nlines\xff", "two lines\uFFFD"}};
  for (auto& name : names) {
    SCOPED_TRACE(name.typed);
    ASSERT_TRUE(Outcome([&](auto done) { ben->SetDisplayName(name.typed, done); }));
    ASSERT_EQ(Join(ben, anna->ClanId()), JoinClanResponse::Pending);
    const auto asking = Chat(anna, ChatMessageType::JoinRequest).at(0);
    EXPECT_EQ(asking->targetName, name.inCommands);
    anna->ProcessJoinClanRequest(asking->targetId, true, asking->id);
    AWAIT(ben->HasClanData());

    // Past the four hours between requests, since the same player asks again in every round.
    Pass(5 * Hour);
    ben->RequestLives();
    ben->SendClanChat(name.typed);
    play.Play(0.5);
    const auto request = Chat(anna, ChatMessageType::ResourceRequest).at(0);
    EXPECT_EQ(std::pair(request->sourceName, request->value1), std::pair(name.inCommands, 5));
    EXPECT_TRUE(Outcome([&](auto done) { anna->DonateLife(request->targetId, done); }));
    const auto said = Chat(anna, ChatMessageType::BasicMessage).back();
    // A name sent as chat text must come out the same as the sender's name beside it.
    EXPECT_EQ(said->message, said->sourceName);
    EXPECT_TRUE(Outcome([&](auto done) { ben->LeaveClan(done); }));
  }
  // One life was given in each round, and they stay his although he left the clan after each.
  EXPECT_EQ(ben->GetDonatedResources("LIVES"), std::ssize(names));
  for (std::string refused : {std::string("#ACTION:LEFT_x"), std::string(" \n"), std::string(31, 'a')})
    EXPECT_FALSE(Outcome([&](auto done) { ben->SetDisplayName(refused, done); })) << refused;
}

TEST_F(TogetherTest, TheChatCatchesUpWithALostConnectionAndANewRole) {
  const Gateway anna = Arrive("anna"), ben = Arrive("ben"), cleo = Arrive("cleo");
  Unite(anna, ben);
  ASSERT_TRUE(Outcome([&](auto done) { anna->EditClan("Ours", "", "", false, 0, done); }));
  EXPECT_EQ(Join(cleo, anna->ClanId()), JoinClanResponse::Pending);
  // The waiting request is no business of an ordinary member. It must begin to count for him when
  // the master leaves and he takes over, without a new message being written.
  EXPECT_EQ(ben->ActionMessageCount(), 0);
  anna->LeaveClan();
  AWAIT(ben->ActionMessageCount() == 1) << ": he is the master now";

  ben->ProcessJoinClanRequest(cleo->PlayerId(), true, "");
  AWAIT(cleo->HasClanData() && ben->ActionMessageCount() == 0);
  // The 401 costs Ben his connection, and the login that follows is held up for three seconds.
  // Cleo writes in that gap, so the request has to reach him through what he reads after
  // returning.
  server->Fail("/hosted/LogEvent", {.status = 401});
  ben->GetMyClan();
  AWAIT(!ben->IsConnected());
  server->Fail("DeviceAuthentication", {.delay = 3000});
  cleo->RequestLives();
  AWAIT(ben->ActionMessageCount() == 1) << ": what she wrote meanwhile";
}

TEST_F(TogetherTest, WhoStillHoldsTheLastCupPlaysInTheNext) {
  const Gateway anna = Arrive("anna", 12), ben = Arrive("ben", 12);
  Unite(anna, ben);
  // Asks for the cup anew each time, as the clan's record may come to hold another one.
  auto cup = [](Gateway who) { return who->ClanData()->clanTournament; };
  auto plays = [&](Gateway who) {
    return cup(who)->IsRunning() && who->ClanData()->linkedTournament->IsRunning();
  };
  AWAIT(plays(anna) && plays(ben));
  anna->PostToAllChallenges(3);
  AWAIT(!anna->LastClanTournament().empty());
  const std::string last = cup(ben)->id;
  Pass(73 * Hour);
  AWAIT(cup(anna)->state == ChallengeState::COMPLETE && cup(ben)->state == ChallengeState::COMPLETE);

  // Anna alone collects her reward. Ben still holds the finished cup and must be brought into the
  // next one without a claim of his own.
  anna->ConsumeClanTournamentReward();
  AWAIT(cup(ben)->id != last && plays(ben));
  ben->PostToAllChallenges(2);
  AWAIT(PointsOf(ben, *anna->ClanData()->linkedTournament) == 2);
}

TEST_F(TogetherTest, PointsWonWhileTheCupsBeginningIsStillBeingReadCount) {
  const Gateway anna = Arrive("anna"), ben = Arrive("ben");
  Unite(anna, ben);
  auto cup = [](Gateway who) { return who->ClanData()->clanTournament; };
  // At level 5 nothing is joined automatically, so the test takes each step itself: both members
  // must be known before Anna joins, and both gateways must have seen the cup as ISSUED before it
  // begins.
  anna->GetMyClan();
  AWAIT(anna->ClanData()->members.size() == 2);
  anna->JoinClanTournament();
  AWAIT(cup(anna)->state == ChallengeState::ISSUED);
  ben->GetMyClan();
  AWAIT(cup(ben)->state == ChallengeState::ISSUED);
  play.Play(11);
  anna->CheckClanTournamentState();  // at her level the gateway doesn't look by itself
  ben->PostToAllChallenges(100);     // too early

  // He hears at once that it has begun, but its two records take three seconds each.
  server->Fail("/hosted/LogEvent", {.late = 3 * server::Second, .times = Fault::Always});
  play.Play(1);
  // Each sum of these numbers is unique, so a wrong total tells which post went astray: 13 would
  // mean that the 2 is missing. The 100 posted too early must not be in it, so 15 is right.
  for (int points : {1, 2, 4, 8}) {
    ben->PostToAllChallenges(points);
    play.Play(3);
  }
  server->Mend();
  play.Play(5);

  ben->GetClanTournament();
  play.Play(1);
  EXPECT_EQ(cup(ben)->score, 15);
  EXPECT_EQ(PointsOf(ben, *anna->ClanData()->linkedTournament), 15);
}

TEST_F(TogetherTest, AGiftWhoseMessageIsLostOrDoubledCountsOnce) {
  const Gateway anna = Arrive("anna"), ben = Arrive("ben");
  Unite(anna, ben);
  anna->RequestLives();
  AWAIT(ben->ActionMessageCount() == 1);
  const std::string request = Chat(ben, ChatMessageType::ResourceRequest).at(0)->targetId;
  // The polls that follow the waiting ones lose their answers, and the gift's own answer is lost too.
  play.Play(5);
  // Two polls in a row lose their answers, and so may the gift's message with them; the donation
  // is then repeated because its own answer is lost. The first could make the count 0 and the
  // second 2.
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
  // The refused login and the one that made up for it.
  EXPECT_EQ(server.Heard("DeviceAuthentication").size(), 2u);

  LeaderboardRows rows;
  anna->GetGlobalLeaderboard({Always, [&](const LeaderboardRows& read, bool) { rows = read; }});
  AWAIT(rows.size() == 50) << ": the plain read, for she has no row yet";
  // Neither this post nor its answer is waited for, so the read that follows must already include
  // her score of 3. The 21 rows also tell its answer from the 50 of the earlier read.
  anna->PostToGlobalLeaderboard(3, 1, 7);
  anna->GetCountryLeaderboard({Always, [&](const LeaderboardRows& read, bool) { rows = read; }});
  AWAIT(rows.size() == 21);
  EXPECT_EQ(GameSparksExtensionMethods::GetMyScore(rows), 3);
}

TEST_F(TogetherTest, TheCloudSaveAPromotionAndTheBoardOfClans) {
  const Gateway anna = Arrive("anna"), ben = Arrive("ben");
  std::string loaded;
  // Notes each answer as canLoad/data/success. For Ben, who has saved nothing, the read succeeds
  // and says that there is nothing to load, which is not the same as a failure.
  auto load = [&](Gateway who) {
    who->LoadGame({Always, [&](bool canLoad, const std::string& data, bool success) {
                     loaded += fmt::format("{}/{}/{} ", canLoad, data, success);
                   }});
    play.Play(0.2);
  };
  EXPECT_TRUE(Outcome([&](auto done) { anna->SaveGame("QQ==", done); }));
  load(anna);
  load(ben);
  EXPECT_EQ(loaded, "true/QQ==/true false//true ");

  Unite(anna, ben);
  // An ordinary member can't make himself master. The master's promotion must show in her own copy
  // of the members as soon as it is answered.
  EXPECT_FALSE(
      Outcome([&](auto done) { ben->SetClanPromotion(ben->PlayerId(), ClanRole::ClanMaster, done); }));
  EXPECT_TRUE(Outcome([&](auto done) { anna->SetClanPromotion(ben->PlayerId(), ClanRole::Promoted, done); }));
  EXPECT_EQ(GameSparksExtensionMethods::GetById(anna->ClanData()->members, ben->PlayerId())->role,
            ClanRole::Promoted);
  LeaderboardRows clans;
  anna->GetClanLeaderboard({Always, [&](const LeaderboardRows& rows, bool) { clans = rows; }});
  AWAIT(GameSparksExtensionMethods::GetMyRow(clans));
  EXPECT_EQ(GameSparksExtensionMethods::GetMyRow(clans)->name, "Ours");
}

// At level 10 the map opens without a gateway and without a single hosted request; the next test
// shows the other side at level 11.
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
  // Fetched again after the restart below, because the restarted game has a gateway of its own.
  Gateway gateway = GameSparksManager::Instance();
  AWAIT(gateway->Tournament()->IsVisible());
  EXPECT_EQ(gateway->PlayerId(), std::to_string(game.Me().id)) << "one id at both backends";

  gateway->ListClans(
      {Always, [=](const std::vector<ClanRef>& clans, bool) { gateway->JoinClan(clans.at(0)->id); }});
  AWAIT(gateway->HasClanData());
  gateway->RequestLives();
  play.Play(1);
  // The lives arrive from clan members while the game is closed, and all five must be there on
  // return.
  game.Restart(6 * OnlineGame::Hour);
  game.ToTitle();
  gateway = GameSparksManager::Instance();
  AWAIT(gateway->GetDonatedResources("LIVES") == 5);
  EXPECT_EQ(gateway->Score(), 10) << "the level was posted";
}

namespace {

// Runs the whole game with its popups and coins, so that a prize is followed from the hosted
// answer to the player's purse.
class TogetherOnTheMapTest : public FriendsGame {
 protected:
  static Gateway Me() { return GameSparksManager::Instance(); }
  void WinTheLeague() {
    Driver& play = Play();
    AWAIT(Me()->Tournament()->IsRunning());
    // The second played after the post lets it reach the server before the clock jumps past the
    // tournament's end.
    Me()->PostToAllChallenges(5000);
    play.Play(1);
    game->Skip(49 * OnlineGame::Hour);
    AWAIT(Me()->Tournament()->state == ChallengeState::COMPLETE);
  }
  void Claim() {
    Play().Play(2);
    PopupManager::Instance()->Open(PopupName::UIClan);
    Tap("League/Claim");
  }
};

}  // namespace

TEST_F(TogetherOnTheMapTest, APrizeWhoseAnswerCameTooLateIsThereAtTheNextStart) {
  Start(12, false);
  WinTheLeague();
  // The answer takes five seconds and the restart comes first, so the prize is settled at the
  // backend while the player has seen nothing of it.
  game->backend->Fail("/hosted/LogEvent", {.late = 5000});
  Claim();
  Restart();
  game->backend->Mend();
  // Read after the restart and before the new claim, so the difference is that claim's 50 coins.
  // The second restart below must not add them again.
  const int coins = MainManager::coins();
  Claim();
  Play().Play(1);
  EXPECT_EQ(MainManager::coins(), coins + 50);

  Restart();
  Driver& play = Play();
  AWAIT(Me()->Tournament()->IsRunning());
  EXPECT_EQ(MainManager::coins(), coins + 50);
  EXPECT_EQ(Me()->LeagueIndex(), 1);
}

// The hosted backend knows the device, not the account.
TEST_F(TogetherOnTheMapTest, AChangeOfAccountKeepsTheClanAndBringsNoSecondPrize) {
  Start(12, false);
  Driver& play = Play();
  const auto account = [] { return ServiceLocator::Resolve<ILoginService>()->UserId(); };
  AWAIT(Me()->HasPlayerData());
  // The id from before the login. It must stay the hosted player's id through both changes of
  // account, and it is also the account's id again after logging out.
  const std::string device = Me()->PlayerId();
  ConnectAs(Robin);
  ASSERT_NE(account(), device);
  WinTheLeague();
  Claim();
  Me()->CreateClan("Ours");
  AWAIT(Me()->LeagueIndex() == 1 && Me()->HasClanData());
  // Read after the prize was paid and the clan was made, so after logging out the balance must be
  // exactly the 50 prize coins lower.
  const int coins = MainManager::coins();

  play.Play(3);
  LogOut();
  AWAIT(account() == device);
  // Time enough for the gateway to pay again by mistake, if the change of account made it take the
  // prize for unclaimed.
  play.Play(15);
  EXPECT_EQ(MainManager::coins(), coins - 50) << "the prize is of the account that claimed it";
  EXPECT_EQ(Me()->PlayerId(), device);
  EXPECT_EQ(Me()->ClanData()->name, "Ours");
  EXPECT_FALSE(Me()->Tournament()->HasFinished());
}
