// Every screen that has to do with friends, reached by taps, with no friend, three and fifty. Their texts
// must fit in every language. PICTURES=folder saves them, on a screen of WIDTH by 1280.
#include "data/LevelFile.h"
#include "data/PlayerPrefsManager.h"
#include "data/state/LooksState.h"
#include "engine/Text.h"
#include "map/lands/MapFriend.h"
#include "shell/IQueueManager.h"
#include "shell/MainManager.h"
#include "shell/TabConfig.h"
#include "social/FriendsGame.h"
#include "social/IFacebookManager.h"

namespace {

const std::string Names[] = {"Renée van der Hoogstraten-Łukasiewicz y Fernández de Córdoba III",
                             "<color=red>OKAY</color> XXX",
                             "محمد عبد الرحمن (2)",
                             "山田 はなこ",
                             "Two\nlines\tand a tab",
                             "Анна 😀 김민준",
                             "\u202Ederorrim Z\u0351\u036B\u0343a\u0363l",
                             std::string(300, 'W')};

class FriendsScreensTest : public FriendsGame {
 protected:
  void Begin(int level) {
    const char* width = std::getenv("WIDTH");
    Start(level, false, {.drawing = bool(pictures), .width = width ? std::stoi(width) : 720});
  }
  // Neighbours, who have played; the first have odd names. Every one has sent a gift or asks for one.
  void RobinHas(int count) {
    game->backend->EditRules([count](server::Rules& rules) {
      JsonValue& social = rules.Edit("Social");
      const JsonValue faces = social["neighbours"];
      social.Set("neighbours", JsonValue::Array());
      for (int i = 0; i < count; i++) social.Edit("neighbours").Add(faces[i % 6]).Set("id", 1001 + i);
    });
    JsonValue me = Elsewhere(Robin).Get("/social/me").body, friends = JsonValue::Array();
    JsonValue requests = JsonValue::Array();
    for (auto& person : me["friends"]["data"].Items()) {
      if (person["id"].Int() < 1000) continue;
      const std::size_t i = friends.Size();
      JsonValue& added = friends.Add(person);
      if (count > 3 && i < std::size(Names)) added.Set("name", Names[i]);
      requests.Add(JsonValue::Object({{"id", i},
                                      {"object", "life"},
                                      {"action_type", i % 3 == 1 ? "askfor" : "send"},
                                      {"from", person}}));
    }
    me.Edit("friends").Set("data", friends);
    game->backend->Fail("/social/me", {.status = 200, .body = me, .times = server::Fault::Always});
    game->backend->Fail("GET /social/requests",
                        {.status = 200, .body = JsonValue::Object({{"data", requests}})});
  }
  void Look(const std::string& name, const char* window) {
    Play().Play(1.5);
    PlayerPrefsManager::state.bannedLanguages.clear();
    for (auto& config : PlayerPrefsManager::state.languageConfigs.languages) {
      TabConfig::SetLanguage(config.language);
      Play().Frames();
      for (auto& text : Play().Get(window)->GetAllInChildren<Text>())
        EXPECT_TRUE(text->Fits()) << name << " " << config.language << ": " << text->text;
      if (pictures && std::string_view("EN DE JP AR").find(config.language) != std::string_view::npos)
        Play().SavePicture(fmt::format("{}/{}-{}.png", pictures, name, config.language));
    }
    TabConfig::SetLanguage("EN");
  }
  void LookAtTheLists(const std::string& name) {
    Tap("Hud/Requests/Plate");
    Look(name + "-requests", "TabFacebookNotifications");
    Tap("TabFacebookNotifications/SendLives");
    Look(name + "-send", "TabFacebookList");
    Tap("TabFacebookList/Close");
  }
  std::size_t Thumbnails() {
    return std::size_t(std::ranges::count_if(Play().Get("HiScores/Thumbnails")->Children(),
                                             [](auto& child) { return child->ActiveSelf(); }));
  }

  const char* pictures = std::getenv("PICTURES");
};

TEST_F(FriendsScreensTest, WithoutFriends) {
  Begin(10);
  RobinHas(0);
  Tap("Level10");
  Look("none-invitation", "HiScores");
  Tap("HiScores/Connect");
  Play().WaitFor("SocialLogin");
  Look("login", "SocialLogin");
  Tap("SocialLogin/Person101");
  ASSERT_TRUE(Comes(Result));
  Look("connected", "TabConnectFacebook");
  Tap(Result);
  LookAtTheLists("none");
  Tap("Level10");
  Look("none-strip", "HiScores/Nobody");
  Play().Back();

  OpenSettings();
  Tap("TabConfig/SignIn");
  Look("settings", "TabConfig");
  Tap("TabConfig/ShowAchievements");
  Look("achievements", "Achievements");
  Tap("Achievements/Close");
  Tap("TabConfig/Facebook");
  Look("logout", "TabConnectFacebook");
  Tap("TabConnectFacebook/No");
  LazySLV<IQueueManager>()->AddToQueue(QueueTab::FACEBOOK_LIKE, true);
  ASSERT_TRUE(Comes("TabConnectFacebook/Like"));
  Look("like", "TabConnectFacebook");
  Play().Back();

  // The button outlasts a login that has run out, and invites to a new one.
  game->backend->Mend();
  game->backend->Do([](server::Call& c) { c.db.Do("delete from social_tokens"); });
  ASSERT_TRUE(Comes("Hud/Requests/Plate"));
  LazySLV<IFacebookManager>()->LogInWithReadPermissions();
  Tap("Hud/Requests/Plate");
  Look("connect", "TabConnectFacebook");
  Tap("TabConnectFacebook/Connect");
  Tap("SocialLogin/Close");
  ASSERT_TRUE(Comes(Result));
  Look("failed", "TabConnectFacebook");
  Tap(Result);
  game->backend->Fail("/registration/mobile/accesstoken", {.status = 503, .times = server::Fault::Always});
  OpenSettings();
  Tap("TabConfig/Facebook");
  Tap("SocialLogin/Person102");
  ASSERT_TRUE(Comes(Result));
  Look("without-backend", "TabConnectFacebook");
}

TEST_F(FriendsScreensTest, WithThree) {
  Begin(10);
  RobinHas(3);
  ConnectAs(Robin);
  Look("three-map", "Hud/Requests");
  int pins = 0;
  for (auto& pin : FindAll<MapFriend>()) {
    auto face = pin->Owner()->Find("Face")->Get<Image>()->sprite;
    pins += std::ranges::any_of(Data()->friends, [&](auto& profile) { return profile->userSpr == face; });
  }
  EXPECT_GE(pins, 3) << "beside a level, or on the doors that they have passed";
  EXPECT_EQ(Play().Label("Hud/Requests/Plate/Count"), "3");
  LookAtTheLists("three");
  Tap("Level9");
  Look("three-strip", "HiScores");
  EXPECT_EQ(Thumbnails(), Data()->levelList[8]->scoreTable.size());
  Play().Back();
  Tap("Hud/Requests/Plate");
  Tap("TabFacebookNotifications/SendLives");
  Tap("TabFacebookList/Send");
  LookAtTheLists("three-sent");
}

TEST_F(FriendsScreensTest, WithFiftyUpToAVictory) {
  Begin(27);
  Tap("UIJoinTournament/Continue");
  RobinHas(50);
  OpenSettings();
  Tap("TabConfig/Facebook");
  ChooseAndName(Robin, "Robin");
  Tap("UIJoinTournament/Continue");
  Look("full-map", "Hud/Requests");
  EXPECT_EQ(Play().Label("Hud/Requests/Plate/Count"), "50");
  LookAtTheLists("full");
  Tap("Hud/Requests/Plate");
  Play().Play(1);
  Play().Drag({0, -2}, {0, 4}, 2);
  Look("full-requests-below", "TabFacebookNotifications");
  Play().Back();

  Level& level = *Data()->levelList[26];
  LevelFile::LoadParts(level, Json("[{'CELLMAP': [['1', '1', '']], 'NEXT': '1111'}]"),
                       looksState.levelDefaultHeight);
  const std::size_t friends = level.scoreTable.size();
  ASSERT_GT(friends, 6u);
  Tap("Level27");
  Look("full-strip", "HiScores");
  EXPECT_EQ(Thumbnails(), friends);
  ASSERT_TRUE(
      game->player.PlaysUntil([&] { return game->player.Sees("TabGameLevelInfoVictory/Continue"); }, 60));
  Play().Play(4);
  Look("full-victory", "HiScores");
  EXPECT_EQ(Thumbnails(), friends + 1);
  const auto strip = Play().Get("HiScores/Table")->WorldArea();
  EXPECT_GT(Play().Get("Piggy/Pig")->WorldArea().min.y, strip.max.y);
  const auto labels = Play().Get("HiScores/Thumbnails")->GetAllInChildren<Text>();
  const auto own = std::ranges::find_if(labels, [](auto& label) { return label->text == "YOU"; });
  ASSERT_NE(own, labels.end());
  EXPECT_TRUE(strip.Contains((*own)->Owner()->WorldPosition())) << "the strip has scrolled to the player";
  const Vec2 before = (*own)->Owner()->WorldPosition();
  Play().Drag(strip.Center(), strip.Center() + Vec2(2, 0));
  EXPECT_GT((*own)->Owner()->WorldPosition().x, before.x + 1);
}

}  // namespace
