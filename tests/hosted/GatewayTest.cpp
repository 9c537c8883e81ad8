// The gateway's own rules, against a backend that the test speaks for.
#include "engine/Driver.h"
#include "engine/Prefs.h"
#include "engine/Time.h"
#include "hosted/GameSparksExtensionMethods.h"
#include "hosted/ScriptedKit.h"
#include "hosted/gateway/Requests.h"
#include "social/ClanIconList.h"

namespace Lists = GameSparksExtensionMethods;

namespace {

constexpr std::int64_t Hour = 3'600'000;

class GatewayTest : public testing::Test {
 protected:
  GatewayTest() {
    kit->GameSparksAuthenticated("me");
    kit->requests.erase(kit->requests.begin());  // it had asked by itself, of a kit that was logged in before
  }

  void Arrive(const std::string& more = "") {
    kit->Succeed("GET_PLAYER_DATA", "{" + more + (more.empty() ? "" : ",") + "'language':'English'}");
  }
  // On a board of 20 whose rows have 20 points down to 1; rank 0: the player has no row.
  void ArriveAtTheEnd(int league, int rank) {
    gateway->GetPlayerData();
    Arrive(fmt::format("'league':{},'challengeId':'t{}','tournamentSettings':{{'FAKE_PLAYER_COUNT':0}}",
                       league, ++tournaments));
    std::string rows;
    for (int i = 1; i <= 20; i++)
      rows += fmt::format("{}{{'userId':'{}','rank':{},'score1':{}}}", i > 1 ? "," : "",
                          i == rank ? "me" : std::to_string(i), i, 21 - i);
    kit->Succeed("GET_CHALLENGE_DATA", "{'state':'COMPLETE','playerCount':20,'leaderboard':[" + rows + "]}");
  }
  void ArriveInClan(const std::string& more = "'roles':{}") {
    Arrive("'clanId':'c'");
    kit->Succeed("GET_MY_CLAN_DATA",
                 "{'data':{'clanId':'c','members':[{'id':'me'},{'id':'you'}]," + more + "}}");
  }
  // Lines as "sender text", oldest first, numbered from 1. The ids of those that are shown.
  std::string Shown(const std::vector<std::string>& lines, std::int64_t age = 0) {
    std::string list;
    for (std::size_t i = lines.size(); i > 0; i--) {
      const std::string& line = lines[i - 1];
      list += fmt::format("{{'id':'{}','fromId':'{}','message':'{}','when':{}}}{}", i,
                          line.substr(0, line.find(' ')), line.substr(line.find(' ') + 1),
                          gateway->ServerTime() - age, i > 1 ? "," : "");
    }
    if (kit->Sent("ListTeamChat").size() == listings++) gateway->ForceRefreshChat();
    kit->Answer("ListTeamChat", "{'messages':[" + list + "]}");
    std::string ids;
    gateway->GetClanChat({Always, [&](const ChatMessages& shown, bool) {
                            for (auto& line : shown) ids += line->id + (line->canUse ? " " : "x ");
                          }});
    return ids;
  }

  Driver play{{}, {.drawing = false}};
  std::shared_ptr<ScriptedKit> kit = std::make_shared<ScriptedKit>();
  Ref<GameSparksManager> gateway = NewGateway(kit);
  int tournaments = 0;
  std::size_t listings = 0;
};

}  // namespace

TEST_F(GatewayTest, RequestsCarryWhatTheyShouldAndNothingElse) {
  Arrive();
  gateway->PostToLeaderboard("KEY", -7, {});
  gateway->SaveGame(5'000'000'000, "");
  gateway->DebugForceDonate("r", "", "", "", 1);
  gateway->GetCountryLeaderboard({});
  const std::pair<const char*, const char*> cases[] = {
      {"GET_PLAYER_DATA", R"({"eventKey":"GET_PLAYER_DATA"})"},
      {"POST_TO_LEADERBOARD", R"({"eventKey":"POST_TO_LEADERBOARD","scoreEventKey":"KEY","postAsId":"NONE",)"
                              R"("score1":-7,"score2":0,"score3":0})"},
      {"SAVE_GAME", R"({"eventKey":"SAVE_GAME","progress":5000000000,"premiumCurrency":0,"lives":0,)"
                    R"("base64":"NONE","tournamentScore":0})"},
      {"DONATE_RESOURCES", R"({"eventKey":"DONATE_RESOURCES","resourceRequestId":"r","resourceType":"LIVES",)"
                           R"("amount":1,"messageId":"NONE","lastMessageId":"NONE","force":1})"},
      {"AroundMeLeaderboard", R"({"leaderboardShortCode":"COUNTRY.partition2.CLEAN","entryCount":1,)"
                              R"("includeFirst":50,"includeLast":0})"}};
  for (auto [name, fields] : cases) EXPECT_EQ(kit->Sent(name).at(0).Write(), fields);

  const GSRequest scoped = LogChallengeEventRequest<"TEST_EVENT">().SetChallengeInstanceId("7");
  EXPECT_EQ(scoped.name + scoped.data.Write(),
            R"(LogChallengeEvent{"eventKey":"TEST_EVENT","challengeInstanceId":"7"})");
  kit->Succeed("SAVE_GAME", "{'progress':5000000000,'status':'BANNED'}");
  EXPECT_EQ(gateway->Progress(), 5'000'000'000);
  EXPECT_EQ(gateway->Status(), ServerPlayerState::BANNED);
}

TEST_F(GatewayTest, TheServersClockAndTheCache) {
  Arrive(fmt::format("'league':3,'serverTime':{}", Calendar::UtcMilliseconds() + 60'000));
  EXPECT_EQ(gateway->ServerTime() - Calendar::UtcMilliseconds(), 60'000);
  play.Play(2);
  gateway->SetLanguage("German");
  play.Play(2);
  EXPECT_FALSE(Prefs::HasKey("LEAGUE")) << "the second change has moved the write";
  play.Play(0.6);
  EXPECT_EQ(kit->Sent("SET_LANGUAGE").size(), 1u);
  gateway->ModifyLastMessageSeen();
  EXPECT_EQ(Prefs::GetInt("LAST_MSG_SEEN"), gateway->ServerTime() / 1000);

  const auto next = NewGateway(std::make_shared<ScriptedKit>());
  EXPECT_EQ(next->LeagueIndex(), 3);
  EXPECT_EQ(next->Language(), "German");
}

TEST_F(GatewayTest, AnErrorSlowsTheChecksAndADisabledKindEndsThem) {
  Arrive();
  gateway->SetPlayerLevel(10);
  auto joins = [&] { return kit->Sent("JOIN_TOURNAMENT").size(); };
  ASSERT_EQ(joins(), 1u);
  EXPECT_FALSE(kit->Sent("JOIN_TOURNAMENT")[0].Has("force"));
  gateway->SetPlayerLevel(11);
  EXPECT_EQ(joins(), 1u) << "the lock holds";
  kit->Fail("JOIN_TOURNAMENT");
  play.Play(59);
  EXPECT_EQ(joins(), 1u);
  play.Play(2);
  ASSERT_EQ(joins(), 2u);
  kit->Fail("JOIN_TOURNAMENT", "FEATURE_DISABLED");
  play.Play(80);
  EXPECT_EQ(joins(), 2u);
}

TEST_F(GatewayTest, TheRankDecidesAboutTheLeague) {
  Arrive();
  // Sapphire, the fifth league: 3 up, 4 and one more down.
  const struct {
    int league, rank, after;
  } cases[] = {{4, 3, 5}, {4, 4, 4}, {4, 15, 4}, {4, 16, 3}, {0, 20, 0}, {6, 1, 6}, {4, 0, 4}};
  for (auto [league, rank, after] : cases) {
    SCOPED_TRACE(fmt::format("league {}, rank {}", league, rank));
    Prefs::SetString("LAST_TOURNAMENT_SEEN", fmt::format("t{}", tournaments + 1));
    ArriveAtTheEnd(league, rank);
    if (rank > 0) gateway->FinishTournament();  // without points it finishes by itself
    kit->Succeed("FINISH_TOURNAMENT");
    if (after != league) kit->Succeed("SET_LEAGUE");
    EXPECT_EQ(gateway->LeagueIndex(), after);
    EXPECT_EQ(gateway->Tournament()->id, "");
  }
  EXPECT_EQ(kit->Sent("SET_LEAGUE").size(), 2u);
}

TEST_F(GatewayTest, ARewardIsPaidOnce) {
  Arrive();
  ArriveAtTheEnd(0, 1);
  std::string heard;
  auto claim = [&] {
    gateway->FinishTournament(
        {Always, [&](int rank, bool success) { heard += fmt::format("{}{} ", rank, success ? "+" : "-"); }});
  };
  claim();
  claim();
  kit->Succeed("FINISH_TOURNAMENT");
  claim();
  kit->Fail("SET_LEAGUE");
  claim();
  kit->Succeed("FINISH_TOURNAMENT");
  kit->Succeed("SET_LEAGUE");
  EXPECT_EQ(heard, "0- 1+ 0- 0+ ");
  EXPECT_EQ(gateway->LeagueIndex(), 1);
}

TEST_F(GatewayTest, AClaimNeverKeepsThePlayerFromTheNextTournament) {
  Arrive();
  ArriveAtTheEnd(4, 1);
  for (int tries = 0; tries < 3; tries++) {
    EXPECT_EQ(gateway->Tournament()->id, "t1");
    gateway->FinishTournament({Always, [] {}});
    kit->Succeed("FINISH_TOURNAMENT");
    kit->Fail("SET_LEAGUE", "league");  // the backend has none so high
  }
  EXPECT_EQ(gateway->Tournament()->id, "");

  // Some backends name the old one until the player joins another.
  for (bool refused : {false, true}) {
    tournaments--;
    ArriveAtTheEnd(4, 1);
    refused ? kit->Fail("FINISH_TOURNAMENT", "FINISHED") : kit->Succeed("FINISH_TOURNAMENT");
    EXPECT_EQ(gateway->Tournament()->id, "");
  }
  EXPECT_EQ(kit->Sent("SET_LEAGUE").size(), 3u) << "one tournament moves one league";
}

TEST_F(GatewayTest, ATournamentThatTheBackendForgotWithTheClaimIsStillPaid) {
  Arrive();
  ArriveAtTheEnd(4, 1);
  int paid = 0;
  const Callback<int, bool> claimed{Always, [&](int rank, bool success) { paid += success ? rank : 0; }};
  gateway->FinishTournament(claimed);
  kit->Fail("FINISH_TOURNAMENT");  // no answer
  gateway->GetPlayerData();
  Arrive();
  kit->Fail("GET_CHALLENGE_DATA", "NO_DATA");
  gateway->FinishTournament(claimed);
  kit->Fail("FINISH_TOURNAMENT", "NO_DATA");
  EXPECT_EQ(paid, 1);
  EXPECT_EQ(kit->Sent("SET_LEAGUE").at(0)["league"].Int(), 5);
}

TEST_F(GatewayTest, FakeOpponentsFollowTheTournament) {
  auto rules = std::make_shared<FakePlayerRules>(*gateway->m_fakePlayerRules);
  rules->m_progressionCurves = {{{{0, 0, 100, 100}, {1, 100, 100, 100}}}};
  gateway->m_fakePlayerRules = rules;
  const auto t = gateway->Tournament();
  const std::int64_t start = Calendar::UtcMilliseconds() - 24 * Hour;
  auto read = [&](const std::string& id, const std::string& more) {
    t->id = id;
    gateway->GetTournament();
    kit->Succeed("GET_CHALLENGE_DATA", fmt::format("{{'state':'RUNNING','startDate':{},{}}}", start, more));
    std::string names;
    for (auto& row : t->leaderboard) names += row.name + " ";
    return names;
  };
  const std::string end = fmt::format("'endDate':{}", start + 48 * Hour);
  const std::string first = read("a", end);
  EXPECT_EQ(Lists::Sum(t->leaderboard), 5 * 50);
  EXPECT_EQ(read("a", fmt::format("'UP_TO_DATE':1,'debugData':{{'endedAt':{}}}", start + 12 * Hour)), first);
  EXPECT_EQ(Lists::Sum(t->leaderboard), 5 * 25);
  EXPECT_NE(read("b", end), first);
  EXPECT_EQ(read("a", end), first);
  kit->Push(
      "ChallengeChanged",
      "{'challenge':{'shortCode':'TOURNAMENT','challengeId':'a','state':'COMPLETE'},'leaderboardData':[]}");
  EXPECT_EQ(Lists::Sum(t->leaderboard), 5 * 100)
      << "the backend says when it is over, not the device's clock";
  t->fakeScoreScale = 0.25;
  EXPECT_EQ(t->fakePlayerArray[0].GetScore(0.5f), 12) << "a half goes to the even one";

  rules->m_playerNames = {"Only"};
  EXPECT_EQ(read("c", fmt::format("'endDate':{}", start)), "Only ");
  EXPECT_EQ(Lists::Sum(t->leaderboard), 0);
}

TEST_F(GatewayTest, AQuietClanTournamentIsPolledLessOften) {
  ArriveInClan("'clanTournament':'cup','linkedId':'l'");
  kit->Succeed("GET_CHALLENGE_DATA", "{'state':'ISSUED'}");
  auto rules = std::make_shared<ServerRules>(gateway->ServerRules());
  rules->m_challenges = {{.type = ChallengeType::CLAN_TOURNAMENT, .minLevelForChallenge = 0}};
  rules->m_checkDeltaTime = 0;
  gateway->m_serverRules = rules;
  std::vector<long> pauses;
  for (auto answer : {"'UP_TO_DATE':1,", "'UP_TO_DATE':1,", "'UP_TO_DATE':1,", "", ""}) {
    const auto reads = kit->Sent("GET_CHALLENGE_DATA").size();
    const double from = Time::Real();
    ASSERT_TRUE(play.Until([&] { return kit->Sent("GET_CHALLENGE_DATA").size() > reads; }, 200));
    pauses.push_back(std::lround(Time::Real() - from));
    kit->Succeed("GET_CHALLENGE_DATA", fmt::format("{{{}'state':'ISSUED'}}", answer));
  }
  EXPECT_EQ(pauses, (std::vector<long>{60, 120, 180, 180, 60}));
}

TEST_F(GatewayTest, WhatTheChatShows) {
  ArriveInClan();
  const std::string ask = "you #ACTION:REQUEST_You_r_LIVES_5";
  const std::pair<std::vector<std::string>, std::string> cases[] = {
      {{"you hi", "you #ACTION:REQUEST_a_b", "you #ACTION:DANCE_x", "you #ACTION:", "you #ACTION:DELETE"},
       "1 "},
      {{"you a", "you b", "you #ACTION:DELETE_1", "you #ACTION:DELETE_4", "you c"}, "2 5 "},
      {{"x #ACTION:JOINREQUEST_x_X_1", "me #ACTION:REQUEST_Me_q_LIVES_5"}, "2x "},
      {{ask, "x #ACTION:DONATION_r_2_2_2", "me #ACTION:DONATION_r_3_1_2"}, "1 "},
      {{ask, "me #ACTION:DONATION_r_2_2_2"}, "1x "},
      {{ask, "x #ACTION:DONATION_r_2_1_2", "y #ACTION:DONATION_r_5_1_2"}, ""},
      {{"you #ACTION:REQUEST_You_r_LIVES_99999999999", "x #ACTION:DONATION_nothing_1_1_1"}, ""},
      {{ask, "you #ACTION:REQUEST_You_s_LIVES_5"}, "2 "},
      {{ask, "you #ACTION:REQUEST_You_s_LIVES_5"}, "2 "},
  };
  for (auto& [lines, shown] : cases) EXPECT_EQ(Shown(lines), shown) << lines.back();
  EXPECT_EQ(kit->Sent("DESTROY_CHAT_MESSAGE").size(), 1u) << "the replaced request, once";
  EXPECT_TRUE(Shown(std::vector<std::string>(100, "you hi")).starts_with("26 27 "));

  const std::vector<std::string> left{"you #ACTION:LEFT_You"};
  EXPECT_EQ(Shown(left, 23 * Hour), "1 ");
  EXPECT_EQ(Shown(left, 30 * Hour), "");
  gateway->ModifyLastMessageSeen();
  Engine::Get().clock.utcMilliseconds += 100 * Hour;
  EXPECT_EQ(Shown(left, 30 * Hour), "1 ") << "not seen yet";
  EXPECT_EQ(Shown(left, 80 * Hour), "");
}

TEST_F(GatewayTest, LateAndDoubledAnswersChangeNothing) {
  ArriveInClan("'clanTask':'old'");
  // A pushed line overtakes the listing, and comes twice.
  for (int i = 0; i < 2; i++) kit->Push("TeamChatMessage", "{'id':'9','fromId':'you','message':'quick'}");
  EXPECT_EQ(Shown({"you slow"}), "1 9 ");

  // The task's read comes back when the clan has another.
  gateway->GetMyClan();
  kit->Succeed("GET_MY_CLAN_DATA", "{'data':{'clanId':'c','clanTask':'new'}}");
  kit->Succeed("GET_CHALLENGE_DATA", "{'state':'COMPLETE','leaderboard':[{'userId':'me','score1':999}]}");
  kit->Push("ChallengeDrawn", "{'challenge':{'shortCode':'CLAN_TASK','challengeId':'old'}}");
  EXPECT_EQ(gateway->ClanData()->clanTask->state, ChallengeState::NONE);

  // The old clan's chat comes back after leaving; an answer comes twice, and after its screen has gone.
  gateway->ForceRefreshChat();
  int told = 0;
  auto screen = std::make_unique<Tracked>();
  gateway->LeaveClan({Always, [&] { told++; }});
  gateway->GetClan("c", {*screen, [&] { told += 100; }});
  screen.reset();
  kit->Succeed("GET_CLAN_DATA");
  kit->Succeed("LEAVE_CLAN");
  kit->Fail("GET_MY_CLAN_DATA", "NO_CLAN_DATA");
  kit->Answer("ListTeamChat", "{'messages':[{'id':'1','message':'#ACTION:REQUEST_You_r_LIVES_5'}]}");
  for (auto& request : std::vector(kit->requests))
    if (request.answered) request.reply(R"({"scriptData":{"data":{"clanId":"c"}}})");
  EXPECT_EQ(told, 1);
  EXPECT_FALSE(gateway->HasClan());
  EXPECT_EQ(gateway->ActionMessageCount(), 0);
}

TEST_F(GatewayTest, AReadThatAPushHasOvertakenIsNotTheLastWord) {
  ArriveInClan("'clanTask':'t'");
  const std::string running =
      "{'state':'RUNNING','extraData':{'members':['me','you']},"
      "'leaderboard':[{'userId':'you','score1':40},{'userId':'me','score1':2}]}";
  kit->Succeed("GET_CHALLENGE_DATA", running);
  const auto task = gateway->ClanData()->clanTask;
  gateway->PostToClanTask(3);
  EXPECT_EQ(task->score, 45) << "the clan's sum, also before the backend has answered";

  gateway->GetClanTask();
  kit->Push("ChallengeDrawn", "{'challenge':{'shortCode':'CLAN_TASK','challengeId':'t'}}");
  kit->Succeed("GET_CHALLENGE_DATA", running);
  kit->Succeed("GET_CHALLENGE_DATA", "{'state':'COMPLETE'}");
  EXPECT_EQ(task->state, ChallengeState::COMPLETE);
  EXPECT_EQ(kit->Sent("GET_CHALLENGE_DATA").size(), 3u);
}

TEST_F(GatewayTest, FirstReadsThatFailAreRepeatedAndPointsWaitForThem) {
  Prefs::SetString("CH_CLAN_TASK_ID", "t");
  gateway->SetPlayerLevel(10);
  auto failsOnce = [&](const char* read) {
    gateway->PostToAllChallenges(1);
    const auto sent = kit->Sent(read).size();
    kit->Fail(read);
    EXPECT_TRUE(play.Until([&] { return kit->Sent(read).size() > sent; }, 70)) << read;
  };
  failsOnce("GET_PLAYER_DATA");
  Arrive("'clanId':'c'");
  failsOnce("GET_MY_CLAN_DATA");
  kit->Succeed("GET_MY_CLAN_DATA", "{'data':{'clanId':'c','clanTask':'t'}}");
  kit->Push(
      "ChallengeChanged",
      "{'challenge':{'shortCode':'CLAN_TASK','challengeId':'t','state':'RUNNING'},'leaderboardData':[]}");
  failsOnce("GET_CHALLENGE_DATA");
  kit->Succeed("GET_CHALLENGE_DATA", "{'state':'RUNNING','extraData':{'members':['me']}}");
  EXPECT_EQ(kit->Sent("POST_TO_LEADERBOARD").at(0)["score1"].Int(), 3);
}

TEST_F(GatewayTest, ATournamentIsStartedWhenItIsReadyAndAnExpiredOneReplaced) {
  gateway->SetPlayerLevel(10);
  Arrive("'challengeId':'t','tournamentSettings':{'EXPIRES_HOURS':13}");
  auto read = [&](const char* state, int players, int minutesToTheStart) {
    const std::int64_t start = gateway->ServerTime() + minutesToTheStart * 60'000;
    kit->Succeed("GET_CHALLENGE_DATA",
                 fmt::format("{{'state':'{}','playerCount':{},'startDate':{},'endDate':{}}}", state, players,
                             start, start + 48 * Hour));
    for (int checks = 0; checks < 2; checks++) gateway->CheckServerState();
    gateway->GetTournament();
    return kit->Sent("START_TOURNAMENT").size();
  };
  EXPECT_EQ(read("ISSUED", 1, 0), 0u);
  EXPECT_EQ(read("ISSUED", 2, 61), 0u) << "matchmaking ends an hour before the start";
  EXPECT_EQ(read("ISSUED", 2, 59), 1u);
  play.Play(9);
  read("EXPIRED", 2, 0);
  play.Play(2);
  EXPECT_EQ(kit->Sent("JOIN_TOURNAMENT").at(0)["force"].Int(), 1);
}

TEST_F(GatewayTest, OutcomesOfAJoin) {
  using enum JoinClanResponse;
  Arrive();
  const std::pair<const char*, JoinClanResponse> cases[] = {
      {"{'errors':{'ERROR':{'MAX_MEMBERS':1}}}", MaxMembers},
      {"{'errors':{'teamType':'MAX_MEMBERSHIP_REACHED'}}", AlreadyHasClan},
      {"{'errors':{'BANNED':1,'TEMPORARY_BAN':1}}", TemporarilyBanned},
      {"{'errors':{'members':'SOMETHING'}}", None},
      {"no answer at all", None},
      {"{'scriptData':{'JOIN_REQUEST_SENT':1}}", Pending},
      {"{'scriptData':{}}", Joined}};
  for (auto [answer, expected] : cases) {
    std::optional<JoinClanResponse> heard;
    gateway->JoinClan("c", {Always, [&](JoinClanResponse response, bool) { heard = response; }});
    kit->Answer("JOIN_CLAN", answer);
    if (!heard) kit->Fail("GET_MY_CLAN_DATA");
    EXPECT_EQ(heard, expected) << answer;
    EXPECT_EQ(gateway->HasClan(), expected == Joined) << answer;
  }
}

TEST_F(GatewayTest, RubbishInPlaceOfAnswersAndMessagesBreaksNothing) {
  ArriveInClan("'clanTask':'t','clanTournament':'cup','linkedId':'l'");
  const std::string everyKey =
      "{'data':@,'list':[@],'leaderboard':[@],'leaderboardData':@,'extraData':@,'challenge':@,'state':@,"
      "'serverTime':@,'startDate':@,'nextRequest':@,'amount':@,'resourceType':@,'id':@,'message':@}";
  int told = 0;
  const Callback<bool> count{Always, [&] { told++; }};
  const std::string values[] = {"null", "-9223372036854775808", "1e300", "[[]]", "{'members':7}", "''"};
  for (const std::string& value : values) {
    std::string rubbish = everyKey;
    for (std::size_t at; (at = rubbish.find('@')) != rubbish.npos;) rubbish.replace(at, 1, value);
    for (auto name : {"ChallengeStarted", "ChallengeChanged", "ChallengeDrawn", "CLAN_DONATION",
                      "TASK_COMPLETE", "TeamChatMessage", "MatchFound", "MatchUpdated"})
      for (auto& data : {value, rubbish}) kit->Push(name, data);
    gateway->RequestLives(count);
    gateway->ListClans({Always, [&] { told++; }});
    gateway->GetChallengeById<ClanTaskData>("t", {Always, [&] { told++; }});
    gateway->KickFromClan("you", count);
    for (std::size_t i = 0; i < kit->requests.size(); i++)
      if (!kit->requests[i].answered) kit->Succeed(std::string(kit->requests[i].name), rubbish);
    play.Frames();
  }
  EXPECT_EQ(told, 4 * std::ssize(values));
  EXPECT_EQ(gateway->GetDonatedResources("LIVES"), 0);
  EXPECT_EQ(gateway->ActionMessageCount(), 0);
}

TEST_F(GatewayTest, RowsBadgesAndTimers) {
  Arrive("'displayName':'Me'");
  const LeaderboardRows rows = gateway->ProcessLeaderboardResponse(JsonValue::Parse(
      R"({"last":[{"userId":"z","rank":9}], "data":[{"userId":"me","rank":2,"userName":"Old"}, 7],
          "first":[{"userId":"c","rank":1,"teamName":"Team"}, {"userId":"me","rank":2}]})"));
  ASSERT_EQ(rows.size(), 4u);
  EXPECT_EQ(rows[1].name + rows[2].name + rows[3].name.substr(0, 6), "TeamMePlayer");
  EXPECT_EQ(Lists::GetMyRank(rows), 2);

  const auto badges = ClanIconList::Load();
  const std::pair<const char*, std::size_t> codes[] = {
      {"NONE", 0}, {"abc", 0}, {"-3", 0}, {"17", 17}, {"99", 23}};
  for (auto [code, index] : codes) EXPECT_EQ(&badges->GetIcon(code), &badges->All().at(index)) << code;
  for (int i = 0; i < gateway->ServerRules().LeagueCount(); i++)
    EXPECT_TRUE(gateway->ServerRules().GetLeague(i).Sprite());
  EXPECT_EQ(ServerRules().GetLeague(3).GetRewardForRank(1), 0);

  const std::pair<int, const char*> timers[] = {
      {93'605, "26:00:05"}, {3543, "59:03"}, {-5, "00:00"}, {360'000, "99:00:00"}};
  for (auto [seconds, text] : timers) EXPECT_EQ(Lists::ToHMSFormat(seconds), text);
}

namespace {

// Gives every packet to the peers it is meant for, the sender too.
struct Relay final : IRealTimeRelay {
  Relay(std::vector<Relay*>& all, int peer) : all(all), peer(peer) { all.push_back(this); }
  void Configure(const std::string&, Handlers given) override { handlers = given; }
  void Connect() override { handlers.ready(ready = true); }
  void Disconnect() override {
    ready = false;
    for (Relay* other : all)
      if (other != this) other->handlers.peerDisconnected(peer);
  }
  bool Ready() const override { return ready; }
  void Send(const RTPacket& sent, DeliveryIntent, const std::vector<int>& peers) override {
    RTPacket packet = sent;
    packet.sender = peer;
    if (packet.number == -1) packet.number = turn;
    for (Relay* other : all) {
      other->turn = packet.number.value_or(turn);
      if (peers.empty() || peers[0] == other->peer) other->handlers.packet(packet);
    }
  }
  std::vector<Relay*>& all;
  int peer, turn = 0;
  Handlers handlers;
  bool ready = false;
};

}  // namespace

TEST_F(GatewayTest, AMatchInTurns) {
  std::vector<Relay*> relays;
  const auto otherKit = std::make_shared<ScriptedKit>();
  const auto other = NewGateway(otherKit, "other");
  otherKit->GameSparksAuthenticated("you");
  kit->relay = std::make_unique<Relay>(relays, 3);
  otherKit->relay = std::make_unique<Relay>(relays, 5);
  std::string log;
  const Callback<bool> note{Always, [&](bool sent) { log += sent ? "sent " : "refused "; }};
  other->OnRTData.Add(Always, [&](const std::string& text, const GameSparksManager::Bytes& bytes, bool own) {
    log += fmt::format("{}/{}{} ", text, bytes.size(), own ? " own" : "");
  });
  other->OnRTTurnChanged.Add(Always, [&] { log += "turn "; });
  other->OnRTPlayerDisconnected.Add(Always, [&](int peer) { log += fmt::format("gone {}", peer); });

  gateway->RTSend("early", note);
  gateway->RTJoinMatch();
  gateway->RTJoinMatch(note);
  EXPECT_EQ(kit->Sent("Matchmaking").size(), 1u);
  other->RTJoinMatch();
  for (auto& each : {kit, otherKit})
    each->Push("MatchFound",
               "{'matchId':'m','participants':[{'id':'me','peerId':3},"
               "{'id':'you','peerId':5,'participantData':{'displayName':'You'}}]}");
  EXPECT_EQ(gateway->RTMatch().opponentName, "You");

  other->RTSendMyTurnOnly("mine?", note);
  gateway->RTSendMyTurnOnly("e4", note);
  gateway->RTIncrementTurn();
  other->RTGetTurn();
  other->RTSendMyTurnOnly(GameSparksManager::Bytes{0, 255}, note);
  gateway->RTSend("both", {1}, DeliveryIntent::UNRELIABLE, false);
  gateway->RTSend("", note);
  gateway->RTLeaveMatch();
  for (int i = 0; i < 2; i++) kit->Succeed("Matchmaking");
  EXPECT_EQ(log, "refused refused e4/0 sent turn /2 own sent both/1 sent gone 3");

  kit->Push("MatchFound", "{'matchId':'n','participants':[{'id':'me','peerId':3},{'id':'x','peerId':4}]}");
  EXPECT_TRUE(gateway->RTMatch().IsMyTurn()) << "the next match begins with its first turn";
}
