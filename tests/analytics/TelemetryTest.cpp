// What the game tells its makers, as it arrives: at the server, and in the files of the kits' twins.
#include <gtest/gtest.h>

#include <sstream>

#include "Recorded.h"
#include "analytics/DeltaDNAManager.h"
#include "analytics/EngineAnalytics.h"
#include "analytics/IPlokAnalytics.h"
#include "analytics/ITrackingSender.h"
#include "analytics/MissionEvent.h"
#include "analytics/stream/ErrorAnalytics.h"
#include "analytics/stream/GameStream.h"
#include "analytics/stream/Information.h"
#include "backend/ILoginService.h"
#include "data/DataManager.h"
#include "data/GameState.h"
#include "data/PlokConfigurations.h"
#include "data/Wallet.h"
#include "engine/Files.h"
#include "engine/Prefs.h"
#include "eventstream/StreamTwins.h"
#include "framework/HybridDebug.h"
#include "framework/IInternetConnectivity.h"
#include "framework/ServiceLocator.h"
#include "platform/LocalSettings.h"
#include "platform/LocalTelemetry.h"
#include "play/OnlineGame.h"

namespace {

// The names of the fields in their order, each with its type unless that is a whole number:
// "#" a fraction, "?" a flag, "$" a text, "{" an object, "[" an array, "-" null.
std::string Shape(const JsonValue& event) {
  constexpr const char* marks[] = {"-", "?", "", "#", "$", "[", "{"};
  std::string shape;
  for (auto& [name, value] : event.Members()) shape += name + marks[int(value.Type())] + " ";
  return shape;
}

std::vector<JsonValue> Lines(const std::string& name) {
  std::vector<JsonValue> lines;
  std::istringstream text(Files::Read(Files::DataFolder() + "/Analytics/" + name).value_or(""));
  for (std::string line; std::getline(text, line);) lines.push_back(JsonValue::Parse(line));
  return lines;
}

struct Telemetry : testing::Test {
  // All that the server has once the stream has nothing left to send.
  std::vector<JsonValue> Arrived() {
    game.play.Frames();
    EXPECT_TRUE(ServiceLocator::Resolve<GameStream>()->FlushWithin(std::chrono::seconds(60)));
    const std::string folder = Files::DataFolder() + "/EventStream/";
    EXPECT_TRUE(Eventually([&] {
      ServiceLocator::Resolve<eventstream::IZkvEventStream>()->SendStoredEvents();
      game.play.Frames();
      return std::ranges::all_of(Files::List(folder),
                                 [&](auto& user) { return Files::List(folder + user).empty(); });
    }));
    std::vector<JsonValue> events;
    game.backend->Do([&](server::Call& c) {
      for (auto& [text] : c.db.All<std::string>("select batch from events order by upTo")) {
        const JsonValue batch = JsonValue::Parse(text);
        events.insert(events.end(), batch.Items().begin(), batch.Items().end());
      }
    });
    return events;
  }
  std::vector<JsonValue> Arrived(const std::string& name) {
    auto events = Arrived();
    std::erase_if(events, [&](const JsonValue& event) { return event["eventName"].Text() != name; });
    return events;
  }
  static void SwitchStream(bool on) { PlokConfigurations().FeatureFlags()->clientEventStream = on; }

  OnlineGame game{{.engine = {.drawing = false, .seed = 3}}};
};

const std::string Common =
    "clientVersion$ progressLevelsCompleted resourceBalanceCoins resourceBalancePowerUpUndo "
    "resourceBalancePowerUpExplode resourceBalancePowerUpHorizontal resourceBalancePowerUpVertical "
    "firstSession? ";
const std::string Started =
    Common +
    "isTutorial? missionID$ missionName$ missionLevelID missionStartPowerUpExplodeUsed? "
    "missionStartPowerUpHorizontalUsed? missionStartPowerUpVerticalUsed? missionStartStars "
    "missionStartTimestamp$ "
    "missionStartMoves missionBlocks missionLevelSeed$ missionLevelDF playingPlokiDash? ";
const std::string Ended =
    Started +
    "missionPoints missionLimitPoint1 missionLimitPoint2 missionLimitPoint3 missionPowerUpsUndoUsed "
    "missionPowerUpsVerticalUsed missionPowerUpsHorizontalUsed missionPowerUpsExplodeUsed "
    "missionPowerUpsRainbowVerticalUsed missionPowerUpsRainbowHorizontalUsed "
    "missionPowerUpsRainbowExplodeUsed "
    "missionPowerUpsWildBrickUsed missionMatchStreaksAchieved missionMatchStreakRewardCoins "
    "missionMatchStreakRewardLives missionMatchStreakRewardUndos missionMatchStreakRewardColumnBlasters "
    "missionMatchStreakRewardRowBlasters missionMatchStreakRewardStarBlasters "
    "missionMatchStreakRewardWildBricks "
    "missionDuration# missionContinuesUsed missionSpareMoves missionTotalMoves missionMovesToComplete "
    "missionLives ";
const std::string Lost = Ended + "missionLoseCondition$ missionCompletionPercent# missionRemainingBlocks ";
const std::string Transaction = Common + "transactionType$ transactionName$ playingPlokiDash? ";

// By the event's name, and a transaction's type. All of them end with "eventName" and "ts".
const std::map<std::string, std::string> Shapes = {
    {"start_game", ""},
    {"finish_tutorial", ""},
    {"d2Retention", ""},
    {"gameLoaded", "gameLoadTime# "},
    {"ccpa", "ccpaState$ "},
    {"configuration", Common + "zkvSegmentIds$ "},
    {"missionStarted", Started},
    {"missionCompleted", Ended + "missionStars missionStarsAdded "},
    {"missionFailed", Lost},
    {"useContinue", Lost + "continueAdvice? "},
    {"useCombine", "clientVersion$ firstSession? missionID$ missionName$ missionLevelID combineAdvice? "},
    {"transactionREWARD", Transaction + "productsReceived{ productsSpent{ "},
    {"transactionCOIN", Transaction + "tabPath$ productsReceived{ productsSpent{ "},
    {"doorOffer", Common + "eventcoins totalcoins "},
    {"customADWin", Common + "missionID$ missionName$ customADType$ customADName$ "},
    {"socialAction", Common + "connectedUserID$ socialPlatform$ socialAction$ socialShareName$ "},
    {"plokiDashTournament",
     Common + "plokiDashTournamentId$ plokiDashTournamentPlayerId$ plokiDashTournamentStatus$ "},
    {"shopOpen", Common + "shopOpenSource$ "},
    {"calendarDay",
     Common + "awarded_UNDO awarded_ROW_BLASTER awarded_STAR_BLASTER awarded_COLUMN_BLASTER "
              "awarded_WILD_BRICK awarded_LIFETIME awarded_LIFE awarded_COIN lost_UNDO lost_ROW_BLASTER "
              "lost_STAR_BLASTER lost_COLUMN_BLASTER lost_WILD_BRICK lost_LIFETIME lost_LIFE lost_COIN "
              "rewardDay adAvailable? adWatched? hiddenReward? "},
    {"calendarMissedDay", Common + "rewardDay numberOfMissedDays catchUpsUsed missedDayPurchased? "},
    {"appsFlyerAttribution",
     "acquisitionChannel$ afAttrAdgroupID$ afAttrAdgroupName$ afAttrAdID$ afAttrAdsetID$ afAttrAdsetName$ "
     "afAttrAgency$ afAttrCampaign$ afAttrCampaignID$ afAttrClickID$ afAttrCostCurrency$ afAttrCostModel$ "
     "afAttrIsFacebook? afAttrMediaSource$ afAttrMessage$ afAttrSiteID$ afAttrStatus$ afAttrSub1$ "
     "afAttrSub2$ "
     "afAttrSub3$ afAttrSub4$ afAttrSub5$ "},
    {"in_app_open", "in_app_id$ message_trigger$ "},
    {"in_app_popup_button", "in_app_id$ button$ "},
    {"in_app_popup_reward", "in_app_id$ r_type_0$ r_amount_0$ r_type_1$ r_amount_1$ "},
};

// Those that the first five levels don't bring by themselves.
void TellTheRest() {
  using D = DeltaDNAManager;
  D::SetSegments({7, 3});
  D::EventCCPA("true");
  D::EventMissionFailed({.missionCompletionPercent = 12.34f});
  D::EventMissionContinue({}, true);
  D::EventUseCombine(true);
  D::EventDoorOfferReward(5, 50);
  D::EventVideoReward("customADWin", VideoAdName::ExtraLife);
  D::EventSocialAction(EventSocialAction::LIKE);  // by a player without a social id: nothing
  DataManager::Instance()->player->userID = "101";
  D::EventSocialAction(EventSocialAction::SHARE, "", "score");
  D::PlokieDashTournamentEvent("race", "me", "START");
  D::EventOpenShop(SHOP_OPEN_SOURCE::Lives);
  D::EventCalendarClaimed({.row = 2}, {.coins = 9}, 3, true, false, false);
  D::EventCalendarMissedDay(2, 1, 0, true);
  D::EventLoginFlow("FullLogin", false, "never streamed");
  D::iOSTrackingEnabled(false, "never streamed", "Setting");
  EngineAnalytics::ReportStoreOpenFromMap();
  const auto app = ServiceLocator::Resolve<IPlokAnalytics>();
  app->TrackTutorialFinished();
  app->TrackingRetention("d2Retention");
  app->TrackInAppOpen(4, "map");
  app->TrackInAppResult(4, "reward");
  app->TrackInAppBonusRewarded(4, {{Sku::Coins, 10}, {Sku::RowBoosts, 1}});
}

TEST_F(Telemetry, TheRoadOfANewPlayerArrivesAtTheServer) {
  game.ToMap();
  ASSERT_TRUE(game.player.PlaysUntil(
      [] { return mainState.worldLevelNum > 5 && Scenes::ActiveName() == "Map"; }, 1500));
  Wallet::Grant(Sku::Coins, 100, "daily_calendar");
  ASSERT_TRUE(Wallet::Buy(30, BuyType::UNDO, 1, TabPath::GAME_BOOSTER, Sku::UndoBoosts));
  HybridDebug::Log(DebugLogType::Error, "Board: a brick is missing");
  TellTheRest();

  std::map<std::string, JsonValue> last;
  std::string road;
  for (const JsonValue& event : Arrived()) {
    const std::string name = event["eventName"].Text(), kind = name + event["transactionType"].Text();
    last[kind] = event;
    if (name == "start_game" || name == "gameLoaded" || name.starts_with("mission"))
      road += name + event["missionName"].Text() + " ";
    if (name == "error") continue;
    ASSERT_TRUE(Shapes.contains(kind)) << event.Write();
    EXPECT_EQ(Shape(event), Shapes.at(kind) + "eventName$ ts$ ") << kind;
  }
  for (auto& [kind, shape] : Shapes) EXPECT_TRUE(last.contains(kind)) << kind;

  std::string wanted = "start_game gameLoaded ";
  for (int level = 1; level <= 5; level++)
    wanted += fmt::format("missionStartedsaga_history_{0} missionCompletedsaga_history_{0} ", level);
  EXPECT_TRUE(road.starts_with(wanted)) << road;

  const std::tuple<const char*, const char*, const char*> values[] = {
      {"missionCompleted", "missionLevelID", "4"},
      {"missionFailed", "missionCompletionPercent", "12.34"},
      {"missionFailed", "missionLevelSeed", "'DCBA'"},
      {"configuration", "zkvSegmentIds", "'7,3'"},
      {"customADWin", "customADName", "'ExtraLife'"},
      {"calendarDay", "awarded_ROW_BLASTER", "2"},
      {"calendarDay", "lost_COIN", "9"},
      {"appsFlyerAttribution", "afAttrStatus", "'ORGANIC'"},
      {"in_app_popup_reward", "r_type_1", "'RowBoosts'"},
      {"transactionREWARD", "transactionName", "'daily_calendar'"},
      {"transactionCOIN", "productsReceived",
       "{'items':[{'item':{'itemName':'UNDO','itemType':'PLAY','itemAmount':1}}]}"},
      {"error", "errorMessage", "'a brick is missing'"}};
  for (auto [kind, field, value] : values) EXPECT_EQ(last[kind][field], Json(value)) << kind << " " << field;
  EXPECT_EQ(
      Shape(last["error"]),
      "eventName$ uuid$ errorClass$ errorMessage$ rawStackTrace$ level device_user_id$ history[ device{ "
      "platform$ clientVersion$ ts$ ");
  EXPECT_EQ(last["error"]["device_user_id"].Long(), game.Me().id);
  EXPECT_EQ(Shape(last["error"]["device"]),
            "ApiLevel Locale$ Model$ Manufacturer$ DeviceCode$ OsName$ OsVersion$ "
            "PhysicalRamSize ScreenResolution$ TotalMemory ");
}

TEST_F(Telemetry, WhatCouldNotBeSentCountsOnceAfterARestart) {
  game.ToTitle();
  Arrived();
  game.backend->Fail("/client-event-stream", {.late = server::Hour});  // taken, but the game can't know
  const std::size_t posts = game.backend.Heard("/client-event-stream").size();
  for (int i = 0; i < 13; i++) DeltaDNAManager::EventDoorOfferReward(i, 0);
  ASSERT_TRUE(Eventually([&] {
    game.play.Frames();
    return game.backend.Heard("/client-event-stream").size() > posts;
  }));
  game.backend->Mend();
  game.Restart();  // with a post under way, and three events in an open batch
  game.ToTitle();
  const auto offers = Arrived("doorOffer");
  EXPECT_GE(game.backend.Heard("/client-event-stream").size(), posts + 3);
  ASSERT_EQ(offers.size(), 13u);
  for (int i = 0; i < 13; i++) EXPECT_EQ(offers[std::size_t(i)]["eventcoins"].Int(), i);
  EXPECT_EQ(Arrived("error"), std::vector<JsonValue>());
  EXPECT_EQ(Arrived("appsFlyerAttribution").size(), 1u) << "an installation is told of once";
}

TEST_F(Telemetry, ErrorsPassWhileTheFlagsStopTheRest) {
  game.ToTitle();
  SwitchStream(false);
  game.backend->Fail("/client-event-stream", {.status = 400});  // which is an error in the log, but no event
  DeltaDNAManager::EventOpenShop(SHOP_OPEN_SOURCE::Map);
  HybridDebug::AddHistory("the last thing done");
  Guard("a tap", [] { throw TimeoutException("too late"); });
  std::thread([] { HybridDebug::Log(DebugLogType::Assert, "off the main thread"); }).join();
  HybridDebug::Log(DebugLogType::Warning, "only a warning");
  Arrived();
  const auto errors = Arrived("error");
  ASSERT_EQ(errors.size(), 2u);
  EXPECT_EQ(errors[0]["errorClass"].Text(), "TimeoutException");
  EXPECT_EQ(errors[0]["errorMessage"].Text(), "a tap: too late");
  EXPECT_EQ(errors[1]["errorClass"].Text(), "Assert");
  EXPECT_EQ(errors[1]["uuid"].Text().size(), 32u);
  EXPECT_TRUE(errors[1]["rawStackTrace"].Text().starts_with("at "));
  EXPECT_NE(errors[1]["history"].Write().find(R"("Data":"the last thing done")"), std::string::npos);

  SwitchStream(true);
  Recorded recorded;
  DeltaDNAManager::EventOpenShop(SHOP_OPEN_SOURCE::Game);
  PlayerPrefsManager::state.enableDeltaDNA = false;
  DeltaDNAManager::EventOpenShop(SHOP_OPEN_SOURCE::Lives);
  DeltaDNAManager::iOSTrackingEnabled(true, "", "Setting");
  EXPECT_EQ(recorded.Last("iOSTracking")["zkvID"].Long(), game.Me().id);
  const auto shops = Arrived("shopOpen");
  ASSERT_EQ(shops.size(), 1u);
  EXPECT_EQ(shops[0]["shopOpenSource"].Text(), "Game");
}

TEST_F(Telemetry, RetentionDaysWaitForTheNetworkAndTheTwinsKeepTheirFiles) {
  game.ToTitle();
  game.SetNetwork(false);
  ASSERT_TRUE(
      game.play.Until([] { return !ServiceLocator::Resolve<IInternetConnectivity>()->IsOnline(); }, 120));
  for (int i = 0; i < 51; i++) ServiceLocator::Resolve<IPlokAnalytics>()->TrackingRetention("d7Retention");
  ServiceLocator::Resolve<IPlokAnalytics>()->TrackingRetention("D2Retention");
  ServiceLocator::Resolve<ITrackingSender>()->SendStoredEvents();
  EngineAnalytics::ReportBalance(42, 42, -5, 0, 0, 0);
  std::thread([] { DeltaDNAManager::EventLoginFlow("elsewhere", true); }).join();
  game.play.Frames();
  game.SetNetwork(true);
  game.Restart();
  auto count = [](const char* file, const char* event) {
    return std::ranges::count(Lines(file), event, [](const JsonValue& line) { return line["event"].Text(); });
  };
  EXPECT_EQ(count("attribution.log", "d7Retention"), 0);
  EXPECT_EQ(count("events.log", "gameLoaded"), 1);
  EXPECT_NE(Files::Read(Files::DataFolder() + "/Analytics/events.log")->find("elsewhere"), std::string::npos);
  const JsonValue balance = Lines("engine.log").at(0);
  EXPECT_TRUE(balance["parameters"].Write().starts_with(R"({"level":"0042","coins":"00042","row":"-005",)"));

  game.ToTitle();
  for (int i = 0; i < 2; i++) ServiceLocator::Resolve<ITrackingSender>()->SendStoredEvents();
  game.Restart();
  EXPECT_EQ(count("attribution.log", "d7Retention"), 50);
  EXPECT_EQ(count("attribution.log", "D2Retention") + count("attribution.log", "start_game"), 0);
  EXPECT_TRUE(Lines("crashes.log").empty());
}

TEST(TelemetryParts, ConversionDataAreReadWithCare) {
  Engine engine({.drawing = false});
  Recorded recorded;
  DeltaDNAManager::EventAppsFlyerAttribution("{broken");
  EXPECT_TRUE(recorded.events.empty());
  DeltaDNAManager::EventAppsFlyerAttribution(
      R"({"idfa":"a","advertising_id":"b","af_channel":"null","is_fb":true,"ad_id":17})");
  DeltaDNAManager::EventAppsFlyerAttribution(R"({"idfa":"c"})");
  const JsonValue first = recorded.events.at(0).parameters;
  EXPECT_EQ(first["acquisitionChannel"].Text(), "Organic");
  EXPECT_EQ(first["afAttrAdID"], JsonValue("17"));
  EXPECT_EQ(first["afAttrStatus"].Text(), "UNKNOWN");
  EXPECT_TRUE(first["afAttrIsFacebook"].Flag());
  EXPECT_EQ(recorded.Last("appsFlyerAttribution")["userIDFA"].Text(), "b");
}

TEST(TelemetryParts, ALineOfTheLogNamesItsClassBeforeTheFirstColon) {
  const std::array<const char*, 3> cases[] = {
      {"FileException:  no file: a.txt \nat Load()", "FileException", "no file: a.txt"},
      {" no colon\nhere: but later", "Error", " no colon\nhere: but later"},
      {"09:05:03:007|ERROR", "09", "05:03:007|ERROR"}};
  for (auto [line, errorClass, message] : cases) {
    const ParsedException parsed = ErrorAnalytics::ParseExceptionLog(line, DebugLogType::Error);
    EXPECT_EQ(parsed.errorClass, errorClass);
    EXPECT_EQ(parsed.errorMessage, message);
  }
  EXPECT_EQ(Information::GetOSVersion("Linux 64 6.1.25-amd64"), "6.1.2");
}

TEST(TelemetryParts, ErrorsFromBeforeTheStreamGoOneAFrame) {
  struct Stream final : eventstream::IEventStream {
    void SendAsync(eventstream::Event event) override { uuids.push_back(!event.Fields["uuid"].IsNone()); }
    void Flush() override {}
    std::vector<bool> uuids;
  };
  Engine engine({.drawing = false});
  const auto stream = std::make_shared<Stream>();
  ErrorAnalytics tracker;
  tracker.Init();
  for (int i = 0; i < 2; i++) tracker.Notify(DebugLogType::Error, "early");
  tracker.SetStream(stream);
  for (int i = 0; i < 2; i++) tracker.Notify(DebugLogType::Error, "late");
  tracker.SendDue("");
  EXPECT_EQ(stream->uuids, (std::vector{false, true, true}));
  tracker.SendDue("");
  EXPECT_EQ(stream->uuids.size(), 4u);
}

TEST(TelemetryParts, ARunWithoutACleanEndIsACrash) {
  auto dies = [] {
    Engine engine({.drawing = false});
    LocalCrashKit kit;
    kit.ReportUnhandled(true, false);
    std::thread([] { throw TimeoutException("nobody \"catches\" this"); }).join();
  };
  ASSERT_DEATH(dies(), "");
  EXPECT_EQ(Lines("crashes.log").at(0)["parameters"]["message"].Text(), "nobody \"catches\" this");
  for (bool wanted : {true, false}) {
    Engine engine({.drawing = false});
    LocalCrashKit kit;
    Tracked asker;
    std::optional<bool> crashed;
    kit.HasCrashed({asker, [&](bool answer) { crashed = answer; }});
    EXPECT_FALSE(crashed) << "never inside the call";
    engine.Frame(0.1);
    EXPECT_EQ(crashed, wanted);
  }
}

TEST(TelemetryParts, ATwinsFileIsBounded) {
  {
    LineFile file("Analytics/long.log");
    for (int i = 0; i < 50; i++)
      file.Add([i] { return JsonValue::Array({i, std::string(100'000, 'x')}).Write(); });
  }
  EXPECT_LE(Lines("long.log").size() + Lines("long.log.old").size(), 22u);
  EXPECT_EQ(Lines("long.log").back()[0].Int(), 49);
}

TEST(TelemetryParts, LocalSettingsAreReadByName) {
  EXPECT_EQ(LocalSettings::Get("analytics.liveKey"), "");
  Files::Write(LocalSettings::File(), "# key = no\nkey.more = no\n  key = a=b#c \r\nempty =\n");
  EXPECT_EQ(LocalSettings::Get("key"), "a=b#c");
  EXPECT_EQ(LocalSettings::Get("empty", "fallback"), "fallback");
}

}  // namespace
