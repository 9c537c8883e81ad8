// What the game tells its makers, as it arrives: at the server, and in the files of the kits' twins.
#include <gtest/gtest.h>

#include <sstream>

#include "Recorded.h"
#include "analytics/Arrived.h"
#include "analytics/DeltaDNAManager.h"
#include "analytics/EngineAnalytics.h"
#include "analytics/IPlokAnalytics.h"
#include "analytics/ITrackingSender.h"
#include "analytics/stream/ErrorAnalytics.h"
#include "analytics/stream/Information.h"
#include "data/PlokConfigurations.h"
#include "data/records/FeatureFlags.h"
#include "engine/Device.h"
#include "engine/Files.h"
#include "engine/Hardware.h"
#include "framework/HybridDebug.h"
#include "framework/IInternetConnectivity.h"
#include "framework/ServiceLocator.h"
#include "game/Game.h"
#include "platform/LocalSettings.h"
#include "platform/LocalTelemetry.h"
#include "play/OnlineGame.h"

namespace {

std::vector<JsonValue> Lines(const std::string& name) {
  std::vector<JsonValue> lines;
  std::istringstream text(Files::Read(Files::DataFolder() + "/Analytics/" + name).value_or(""));
  for (std::string line; std::getline(text, line);) lines.push_back(JsonValue::Parse(line));
  return lines;
}

struct Telemetry : testing::Test {
  std::vector<JsonValue> Arrived() { return ::Arrived(game); }
  std::vector<JsonValue> Arrived(const std::string& name) {
    auto events = Arrived();
    std::erase_if(events, [&](const JsonValue& event) { return event["eventName"].Text() != name; });
    return events;
  }
  static void SwitchStream(bool on) { PlokConfigurations().FeatureFlags()->clientEventStream = on; }

  OnlineGame game{{.engine = {.drawing = false, .seed = 3}}};
};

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

// The kits of a phone, which have more to say than those of a desktop.
struct TalkativeKits final : IAttributionKit, ICrashKit, ITrackingSender {
  std::string InstallId() override { return "install"; }
  void SetCustomerUserId(const std::string& id) override { customer = id; }
  void Init(const std::string& key, const std::string&, Receiver given) override {
    keys.push_back(key);
    receiver = std::move(given);
  }
  void Start() override {}
  void SetDebug(bool) override {}
  void SendInAppEvent(std::string, KitParameters) override {}

  void SetAppSecrets(const std::string& android, const std::string&) override { keys.push_back(android); }
  void ReportUnhandled(bool, bool) override {}
  void HadLowMemoryWarning(Callback<bool> answer) override { warned = std::move(answer); }
  void HasCrashed(Callback<bool> answer) override { crashed = std::move(answer); }

  void SendAnalyticsMessage(const std::string&, const TrackingData&) override {}
  void SendErrorMessage(const std::string& name, const TrackingData& data) override { errors[name] = data; }
  void SendStoredEvents() override {}

  std::string customer;
  std::vector<std::string> keys;
  Receiver receiver;
  Callback<bool> warned, crashed;
  std::map<std::string, TrackingData> errors;
};

TEST(TelemetryParts, TheKitsGetTheirKeysAndAreHeard) {
  const auto kits = std::make_shared<TalkativeKits>();
  const GameOptions options{.twins = [&](ContainerBuilder& builder) {
    builder.RegisterInstance(kits).As<IAttributionKit>().As<ICrashKit>().As<ITrackingSender>().Replacing();
  }};
  Driver play(
      [&](Engine& engine) {
        Files::Write(LocalSettings::File(),
                     "attribution.developerKey = a\ncrashes.androidProdKey = p\ncrashes.androidDevKey = d\n");
        PrepareGame(engine, options);
      },
      {.drawing = false});
  play.Frames();
  EXPECT_EQ(kits->keys, (std::vector<std::string>{"a", "p"}));
  EXPECT_FALSE(kits->customer.empty());
  EXPECT_EQ(kits->customer, DeltaDNAManager::state.userID);

  kits->receiver.linkGenerated("https://example.org/store");
  EXPECT_EQ(Device::LastOpenedUrl(), "https://example.org/store");

  kits->warned(false);
  kits->crashed(true);
  EXPECT_TRUE(kits->errors.empty());
  kits->warned(true);
  kits->crashed(false);
  EXPECT_EQ(kits->errors["low_memory_warning"],
            (TrackingData{{"device_model", Device::Model()}, {"did_crash", "False"}}));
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
