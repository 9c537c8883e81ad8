// The developers' windows and keys in the whole game, worked by taps against the server; and that a player
// has none.
#include <gtest/gtest.h>

#include "data/DataManager.h"
#include "data/state/ProgressState.h"
#include "developer/DraggableGUI.h"
#include "engine/Files.h"
#include "engine/Resources.h"
#include "engine/Text.h"
#include "engine/Time.h"
#include "engine/Widgets.h"
#include "framework/ServiceLocator.h"
#include "fx/Pools.h"
#include "game/Game.h"
#include "game/ShowScreen.h"
#include "hosted/ScriptedKit.h"
#include "map/Map.h"
#include "platform/LocalSettings.h"
#include "play/OnlineGame.h"
#include "server/Rules.h"
#include "shell/MainManager.h"
#include "shell/PopupManager.h"

#define AWAIT(condition) ASSERT_TRUE(Play().Until([&] { return bool(condition); }, 30)) << #condition

namespace {

using enum ChallengeState;
using ChallengeType::CLAN_TASK, ChallengeType::CLAN_TOURNAMENT, ChallengeType::TOURNAMENT;
using Names = std::vector<std::string>;

constexpr const char* Windows[] = {"GameSparksDebug", "GameSparksTest"};
constexpr double BetweenJoins = 11;  // seconds: sooner the gateway sends no second join or start

Ref<GameSparksManager> Gateway() { return GameSparksManager::Instance(); }

void Press(Driver& play, std::string_view key) {
  Input::PressKey(key);
  play.Frames(2);
}

// The gateway joins and starts nothing by itself: whatever is sent comes from a tap.
void StartGatewayByHand(std::shared_ptr<IHostedKit> kit = {}) {
  const auto object = MainManager::Instance->m_gameSparks;
  auto rules = std::make_shared<ServerRules>(object->Get<GameSparksManager>()->ServerRules());
  rules->m_autoCheckServerState = false;
  object->Get<GameSparksManager>()->m_serverRules = rules;
  if (kit) object->Get<GameSparksManager>()->PlayApart(kit, "");
  object->SetActive(true);
  GameSparksManager::m_instance.Set(object->Get<GameSparksManager>());
}

class DeveloperToolsTest : public testing::Test {
 protected:
  void Start(OnlineGame::Setup setup = {.developers = true, .developerTools = true}) {
    setup.level = 12;
    setup.coins = 40;
    setup.before = [](TestServer& backend) {
      backend->EditRules([](server::Rules& rules) {
        JsonValue& tournament = rules.Edit("Hosted").Edit("tournament");
        tournament.Set("neighbours", 0);
        tournament.Edit("settings").Set("MAX_PLAYERS", 4);
        rules.Edit("Hosted").Edit("neighbours").Set("givePercent", 0);
        rules.Edit("Messages") = JsonValue::Array();
      });
    };
    game.emplace(setup);
    AWAIT(MainManager::Instance);
    StartGatewayByHand();
    game->ToMap();
    AWAIT(Gateway()->HasPlayerData());
    for (int i = 0; i < 8 && !(Map::Instance->dragActive && MainManager::Instance->windowsList.empty());
         i++) {
      if (auto& windows = MainManager::Instance->windowsList; !windows.empty()) windows.back()->CloseX();
      Play().Play(1);
    }
  }
  void JoinAClan() {
    Gateway()->SetDisplayName("Anna");
    Gateway()->ListClans("Coffee", {Always, [](const std::vector<ClanRef>& clans, bool) {
                                      Gateway()->JoinClan(clans.at(0)->id);
                                    }});
    AWAIT(Gateway()->HasClanData());
    Play().Play(1);
  }
  Driver& Play() { return game->play; }

  void Fill(const std::string& field, const std::string& text) {
    const auto input = Play().Get("DeveloperDesk/" + field)->Get<InputField>();
    Play().Tap("DeveloperDesk/" + field);
    for (std::size_t i = input->value.size(); i > 0; i--) Input::PressKey("Backspace");
    Play().Type(text);
    Press(Play(), "Return");
  }
  // The requests that the server hears because of it.
  Names Tap(const std::string& button) {
    const std::size_t before = game->backend.Heard("POST /hosted/").size();
    Play().Tap("DeveloperDesk/" + button);
    Play().Play(0.5);
    sent = game->backend.Heard("POST /hosted/");
    sent.erase(sent.begin(), sent.begin() + std::ptrdiff_t(before));
    Names names;
    for (auto& exchange : sent) names.push_back(NameOf(exchange));
    std::erase(names, "GET_CHALLENGE_DATA");
    return names;
  }
  static std::string NameOf(const server::Exchange& exchange) {
    return exchange.body["eventKey"].Text(exchange.request.substr(exchange.request.rfind('/') + 1));
  }
  // Of each such request of the last tap, these fields.
  std::string Sent(std::string_view name, const Names& fields) const {
    std::string values;
    for (auto& exchange : sent)
      for (auto& field : fields)
        if (NameOf(exchange) == name) values += (values.empty() ? "" : " ") + exchange.body[field].Text();
    return values;
  }
  std::string Label(const std::string& name) { return Play().Label("DeveloperDesk/" + name); }
  static ChallengeState StateOf(ChallengeType type) { return Gateway()->GetLocalChallengeData(type)->state; }
  void RunATournament() {
    Gateway()->JoinTournament();
    Gateway()->TesterJoinTournament();
    AWAIT(Gateway()->Tournament()->IsReadyToStart());
    Gateway()->CheckTournamentState();
    AWAIT(StateOf(TOURNAMENT) == RUNNING);
  }
  void FoundAClanByTaps() {
    Gateway()->SetDisplayName("Anna");
    for (auto button : {"Clan/Plate", "CreateTab", "Create/Name"}) Play().Tap(button), Play().Play(0.8);
    Play().Type("Ours");
    Play().Tap("Create/Apply");
    Play().Play(1);
  }

  std::optional<OnlineGame> game;
  std::vector<server::Exchange> sent;
};

// ---- Players

TEST_F(DeveloperToolsTest, APlayerOpensNothingAndPaysForAClanWhateverHisSettingsSay) {
  Files::MakeFolder(Files::DataFolder());
  Files::Write(Files::DataFolder() + "/local-settings.txt", "developer.testScene = Map\n");
  Start({.developers = true});
  for (int i = 1; i <= 12; i++) Press(Play(), fmt::format("F{}", i));
  for (char key = '!'; key <= '`'; key++) Press(Play(), std::string(1, key));
  Gateway()->OpenDebugTool();
  for (auto name : Windows) {
    EXPECT_FALSE(DraggableGUI::FindAndEnable(name));
    EXPECT_FALSE(Instantiate(LoadTemplate(fmt::format("Developer/{}", name)))) << "nor could a scene hold it";
  }
  Instantiate(LoadTemplate("Developer/Desk"));
  Press(Play(), "F1");
  EXPECT_TRUE(FindAll<DraggableGUI>(true).empty());

  FoundAClanByTaps();
  EXPECT_TRUE(PopupManager::IsOpen(PopupName::CoinStore));
  EXPECT_FALSE(Gateway()->HasClan());

  // Hidden gestures are at home in the corners.
  const Vec2 corner = Engine::Get().ViewSize() * 0.48f;
  for (Vec2 side : {Vec2(1, 1), Vec2(-1, 1), Vec2(1, -1), Vec2(-1, -1)})
    for (int i = 0; i < 10; i++) Play().Tap(corner * side);
  for (int finger = 0; finger < 5; finger++) Input::Press({float(finger) - 2, 0}, finger);
  Play().Play(3);
  EXPECT_TRUE(FindAll<DraggableGUI>(true).empty());
  EXPECT_EQ(MainManager::coins(), 40);
}

TEST(DeveloperServerTest, TheGamesOwnServerObeysOnlyWithTheOption) {
  for (bool developers : {false, true}) {
    Driver play([&](Engine& engine) { StartGame(engine, {.online = true, .developers = developers}); },
                {.drawing = false, .data = fmt::format("{}/{}", Files::DataFolder(), developers)});
    ASSERT_TRUE(play.Until([] { return bool(MainManager::Instance); }));
    StartGatewayByHand();
    ASSERT_TRUE(play.Until([] { return Gateway()->HasPlayerData(); }));
    Gateway()->JoinTournament();
    ASSERT_TRUE(play.Until([] { return Gateway()->Tournament()->state == ISSUED; }));
    if (developers) {
      Press(play, "F1");
      EXPECT_EQ(play.Label("Stage"), "GameSparks: Preview");
      play.Tap("Tournament/End");
    } else {
      Gateway()->DebugEndChallenge(TOURNAMENT);
    }
    play.Play(1);
    EXPECT_EQ(Gateway()->Tournament()->state == ISSUED, !developers);
  }
}

TEST_F(DeveloperToolsTest, APlayersServerRefusesADevelopersGame) {
  Start({.developerTools = true});
  Press(Play(), "F1");
  EXPECT_EQ(Label("Stage"), "GameSparks: <color=red>LIVE!</color>");
  EXPECT_EQ(Tap("Tournament/Start"), (Names{"JOIN_TOURNAMENT", "TESTER_JOIN_TOURNAMENT"}));
  EXPECT_EQ(Tap("Tournament/End"), Names{"DEBUG_END_CHALLENGE"});
  EXPECT_EQ(Label("Standing"), "State: [ISSUED], Real Players: 1\nMin.: 2, Max.: 4");
}

// ---- The backend's window

TEST_F(DeveloperToolsTest, NameLevelAndStarsArePostedWhenTheyAreNumbers) {
  Start();
  RunATournament();
  progressState.cups = 6;
  DataManager::Instance()->SavePlayerFile();
  Gateway()->OpenDebugTool();
  Play().Frames(2);
  EXPECT_FALSE(Play().Shows("Quarantined"));
  Tap("PostLevel");
  EXPECT_EQ(Sent("POST_TO_LEADERBOARD", {"score1", "score2", "score3"}), "11 6 0");
  Fill("Level", " 77");
  Tap("PostLevel");
  Gateway()->GetPlayerData();
  AWAIT(Gateway()->Score() == 77);
  Fill("Cups", "");
  EXPECT_EQ(Tap("PostLevel"), Names{});

  Fill("Name", "Dev <b>C");
  Tap("SetName");
  EXPECT_EQ(Sent("ChangeUserDetails", {"displayName"}), "Dev <b>C");
  EXPECT_EQ(Gateway()->DisplayName(), "Dev <b>C");

  Tap("PostStars");
  Fill("Stars", "+20");
  Tap("PostStars");
  for (auto wrong : {"", "x", "3x", "1.5", "1 2", "99999999999"}) {
    Fill("Stars", wrong);
    EXPECT_EQ(Tap("PostStars"), Names{}) << wrong;
  }
  Gateway()->GetTournament();
  Play().Play(1);
  EXPECT_EQ(Gateway()->Tournament()->score, 21);

  Fill("Name", "never set");
  Tap("Close");
  EXPECT_FALSE(Play().Shows("GameSparksDebug"));
  Press(Play(), "F1");
  EXPECT_EQ(Label("Name"), "Dev <b>C");
  Press(Play(), "F1");
  EXPECT_FALSE(Play().Shows("GameSparksDebug"));
}

TEST_F(DeveloperToolsTest, ATournamentIsFilledEndedAndKilled) {
  Start();
  Press(Play(), "F1");
  EXPECT_EQ(Tap("Tournament/End"), Names{});
  EXPECT_EQ(Tap("Tournament/Kill"), Names{});
  EXPECT_EQ(Tap("Tournament/Start"), (Names{"JOIN_TOURNAMENT", "TESTER_JOIN_TOURNAMENT"}));
  EXPECT_EQ(Label("Standing"), "State: [ISSUED], Real Players: 2\nMin.: 2, Max.: 4");
  EXPECT_EQ(Label("TimeLeft"), "Matchmaking: " + Gateway()->Tournament()->MatchmakingTimeLeftStr());
  EXPECT_EQ(Tap("Tournament/Kill"), Names{}) << "it doesn't run yet";

  for (auto [typed, index] : {std::pair{"9", "9"}, {"nine", "1"}}) {
    Fill("Tester", typed);
    Tap("AddTester");
    EXPECT_EQ(Sent("TESTER_JOIN_TOURNAMENT", {"testUserIndex"}), index);
  }
  Tap("Tournament/Start");
  EXPECT_EQ(Sent("TESTER_JOIN_TOURNAMENT", {"testUserIndex"}), "1 2 3");
  Gateway()->CheckTournamentState();
  AWAIT(StateOf(TOURNAMENT) == RUNNING);
  Play().Frames();
  EXPECT_EQ(Label("Standing"), "State: [RUNNING], Real Players: 4\nMin.: 2, Max.: 4") << "no more than fit";
  EXPECT_EQ(Label("TimeLeft"), "Time Left: " + Gateway()->Tournament()->TimeLeftStr());

  Tap("PostStars");
  EXPECT_EQ(Tap("Tournament/End"), Names{"DEBUG_END_CHALLENGE"});
  EXPECT_EQ(StateOf(TOURNAMENT), COMPLETE);
  EXPECT_EQ(Label("TimeLeft"), "");
  EXPECT_EQ(Tap("Tournament/Kill").at(0), "FINISH_TOURNAMENT");
  EXPECT_EQ(Gateway()->Tournament()->id, "");

  Play().Play(BetweenJoins);
  RunATournament();
  Tap("PostStars");
  EXPECT_EQ(Tap("Tournament/Kill"), (Names{"DEBUG_END_CHALLENGE", "FINISH_TOURNAMENT", "SET_LEAGUE"}));
  EXPECT_EQ(Gateway()->Tournament()->id, "");
}

TEST_F(DeveloperToolsTest, AClansChallengesAreStartedEndedAndKilled) {
  Start();
  Press(Play(), "F1");
  for (auto button : {"Start", "End", "Kill"})
    for (std::string row : {"ClanTask/", "ClanTournament/"})
      EXPECT_EQ(Tap(row + button), Names{}) << "no clan";
  JoinAClan();

  const std::tuple<ChallengeType, std::string, std::string, std::string> kinds[] = {
      {CLAN_TASK, "ClanTask/", "CREATE_CLAN_TASK", "FINISH_CLAN_TASK"},
      {CLAN_TOURNAMENT, "ClanTournament/", "JOIN_CLAN_TOURNAMENT", "FINISH_CLAN_TOURNAMENT"}};
  for (auto& [type, row, start, finish] : kinds)
    for (bool endFirst : {true, false}) {
      SCOPED_TRACE(row + (endFirst ? "End" : "Kill"));
      Play().Play(BetweenJoins);
      EXPECT_EQ(Tap(row + "Start").at(0), start);
      if (type == CLAN_TASK) EXPECT_EQ(Sent(start, {"scoreToWin", "taskType"}), "0 NONE");
      Play().Play(type == CLAN_TASK ? 0 : BetweenJoins);
      Gateway()->CheckChallengeState(type);
      AWAIT(StateOf(type) == RUNNING);
      if (endFirst) {
        EXPECT_EQ(Tap(row + "End"), Names{"DEBUG_END_CHALLENGE"});
        EXPECT_EQ(StateOf(type), COMPLETE);
        EXPECT_EQ(Tap(row + "Kill"), Names{finish});
      } else {
        EXPECT_EQ(Tap(row + "Kill"), (Names{"DEBUG_END_CHALLENGE", finish}));
        EXPECT_EQ(StateOf(type), COMPLETE);
      }
    }
}

TEST_F(DeveloperToolsTest, ADeveloperAsksForLivesAtWillAndGivesThemToHimself) {
  Start();
  Press(Play(), "F1");
  Tap("Show");
  EXPECT_TRUE(PopupManager::IsOpen(PopupName::UIClan));
  Play().Back();
  JoinAClan();
  EXPECT_EQ(Tap("Get").at(0), "GET_MY_CLAN_DATA");
  Tap("DonateSelf");
  EXPECT_EQ(Sent("DONATE_RESOURCES", {"amount"}), "") << "he hasn't asked";

  for (int given = 1; given <= 2; given++) {
    Tap("RequestNow");
    EXPECT_EQ(Sent("REQUEST_RESOURCES", {"resourceType", "amount", "force"}), "LIVES 5 1");
    Tap("DonateSelf");
    EXPECT_EQ(Sent("DONATE_RESOURCES", {"resourceType", "amount", "force", "lastMessageId"}),
              "LIVES 1 1 NONE");
    AWAIT(Gateway()->GetDonatedResources("LIVES") == given);
  }
  EXPECT_EQ(Tap("Leave").at(0), "LEAVE_CLAN");
  EXPECT_FALSE(Gateway()->HasClan());
}

TEST_F(DeveloperToolsTest, InTheTestSceneAClanCostsNothing) {
  Start();
  FoundAClanByTaps();
  EXPECT_TRUE(Gateway()->HasClan());
  EXPECT_EQ(MainManager::coins(), 40);
}

TEST_F(DeveloperToolsTest, TheTestSceneIsASetting) {
  Files::MakeFolder(Files::DataFolder());
  Files::Write(Files::DataFolder() + "/local-settings.txt", "developer.testScene = Home\n");
  Start();
  Press(Play(), "F1");
  EXPECT_FALSE(Play().Shows("GameSparksDebug/Clans"));
  Press(Play(), "F1");
  FoundAClanByTaps();
  EXPECT_FALSE(Gateway()->HasClan());
}

TEST_F(DeveloperToolsTest, TestUsersAreRegisteredWithThePasswordOfTheSettings) {
  Start();
  std::string outcomes;
  auto create = [&] {
    Gateway()->CreateTestUser(3, {Always, [&](const std::string& id, bool success) {
                                    outcomes += fmt::format("{}/{} ", !id.empty(), success);
                                  }});
    Play().Play(0.5);
  };
  create();
  Files::Write(LocalSettings::File(), "hosted.testUserPassword = a{0}b\n");
  create();
  create();
  EXPECT_EQ(outcomes, "false/false true/true false/false ") << "no password, done, taken";
  EXPECT_EQ(game->backend.Heard("/Registration").at(1).body,
            Json("{'displayName':'TestUser3','userName':'TestUser3','password':'a3b'}"));
}

// ---- The tournament's window

TEST_F(DeveloperToolsTest, TheTournamentsWindowTakesThePlayerThroughOne) {
  Start();
  Press(Play(), "F2");
  EXPECT_FALSE(Play().Shows("GameSparksTest/TimeLeft"));
  EXPECT_EQ(Tap("Join"), Names{"JOIN_TOURNAMENT"});
  Play().Play(1);
  EXPECT_TRUE(Label("TimeLeft").starts_with("Matching: 1/4 Min.2\n\nTime Left:\n\n")) << Label("TimeLeft");
  Gateway()->TesterJoinTournament();
  AWAIT(Label("TimeLeft").starts_with("Rank: "));  // it has had the tournament started

  Fill("Points", "x");
  EXPECT_EQ(Tap("Post"), Names{});
  Fill("Points", "900");
  Tap("Post");
  AWAIT(Label("TimeLeft") == "Rank: 1\n\nTime Left:\n\n" + Gateway()->Tournament()->TimeLeftStr());
  EXPECT_EQ(Tap("Finish"), Names{}) << "it still runs";
  EXPECT_EQ(Tap("CheckNames"), Names{});

  const auto label = Play().Get("GameSparksTest/TimeLeft")->Get<Text>();
  int refreshed = 0;
  for (const double end = Time::Real() + 3.5; Time::Real() < end; Play().Frames())
    refreshed += !std::exchange(label->text, "").empty();
  EXPECT_LE(refreshed, 5);

  Gateway()->DebugEndChallenge(TOURNAMENT);
  AWAIT(Label("TimeLeft") == "Final Rank: 1\n\nFinished!");
  EXPECT_EQ(Tap("Finish").at(0), "FINISH_TOURNAMENT");
  Play().WaitForEnd("GameSparksTest/TimeLeft");

  JoinAClan();
  Tap("ClanTournament");
  EXPECT_TRUE(Play().Shows("UIMyClan/Tournament"));
}

// ---- What our server never brings about: no gateway, a banned player, a match

struct Relay final : IRealTimeRelay {
  explicit Relay(std::string& sent) : sent(sent) {}
  void Configure(const std::string&, Handlers) override {}
  void Connect() override {}
  void Disconnect() override {}
  bool Ready() const override { return true; }
  void Send(const RTPacket& packet, DeliveryIntent, const std::vector<int>&) override {
    if (packet.opCode == int(RTMessageType::MyTurnBinary)) sent += packet.stream;
  }
  std::string& sent;
};

TEST(DeveloperWindowsTest, WithoutAGatewayAndWithAScriptedOne) {
  std::string bytes;
  Driver play([](Engine& engine) { PrepareGame(engine, {.developers = true}); }, {.drawing = false});
  Press(play, "F1");
  EXPECT_EQ(play.Label("Stage"), Text::Literal("GameSparks: <No Instance>"));
  EXPECT_FALSE(play.Shows("Standing"));
  for (auto& button : play.Get("Controls")->GetAllInChildren<Button>())
    EXPECT_EQ(Input::RaycastAll(button->Owner()->WorldPosition()).at(0).object->name, "GameSparksDebug");
  play.Tap("GameSparksDebug/Close");

  const auto kit = std::make_shared<ScriptedKit>();
  kit->relay = std::make_unique<Relay>(bytes);
  StartGatewayByHand(kit);
  kit->GameSparksAuthenticated("me");
  kit->Succeed("GET_PLAYER_DATA", "{'status':'BANNED'}");
  Press(play, "F1");
  EXPECT_EQ(play.Label("Quarantined"), "<color=red>Player is Quarantined!</color>");

  Gateway()->RTJoinMatch();
  kit->Push("MatchFound", "{'matchId':'m','participants':[{'id':'me','peerId':1},{'id':'you','peerId':2}]}");
  Press(play, "F2");
  play.Tap("SendBytes");
  EXPECT_EQ(bytes, std::string("\0\1\2\3\4", 5));
}

// ---- The pool

TEST(DeveloperPoolTest, EachExplosionGoesBackIntoThePool) {
  Driver play([](Engine& engine) { PrepareGame(engine, {.developers = true}); }, {.drawing = false});
  const auto test = play.Get("TestPoolSystem");
  Press(play, "F3");
  EXPECT_EQ(test->ChildCount(), 0) << "there is no pool yet";

  ShowLevel("5");
  play.Play(1);
  const auto original =
      ServiceLocator::Resolve<PlokAnimConfig>()->GetAnimation(BrickType::Red, ExplosionType::Big);
  const auto& pool = dynamic_cast<PoolingSystem&>(*ServiceLocator::Resolve<IObjectPool>());
  Press(play, "F3");
  play.Play(0.5);
  Press(play, "F3");
  EXPECT_EQ(test->ChildCount(), 2);
  const std::size_t left = pool.Count(original);
  play.Play(0.6);
  EXPECT_EQ(test->ChildCount(), 1);
  play.Play(0.5);
  EXPECT_EQ(test->ChildCount(), 0);
  EXPECT_EQ(pool.Count(original), left + 2);
}

}  // namespace
