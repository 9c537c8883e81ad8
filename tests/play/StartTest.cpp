// The road into the game, as players walk it: by taps, from the start of the program to the map.
#include "data/PlayerPrefsManager.h"
#include "engine/Device.h"
#include "engine/Driver.h"
#include "game/Game.h"
#include "shell/MainManager.h"

namespace {

void Start(Engine& engine) { StartGame(engine, {}); }

TEST(StartTest, AFirstLaunchAsksForConsentsAndASecondDoesNot) {
  Driver play(Start, {.drawing = false, .language = "French"});
  play.WaitFor("GDPR/Accept");
  play.Play(1.5);
  EXPECT_EQ(PlayerPrefsManager::state.settingsLanguage, "FR");
  EXPECT_FALSE(play.Shows("Title/Play"));
  play.Tap("GDPR/Accept");
  play.WaitFor("CCPA/Accept");  // nobody knows where the player is
  play.Play(1.5);
  play.Tap("CCPA/Decline");
  play.WaitFor("Title/Play");
  play.Play(0.5);
  play.Tap("Title/Play");
  EXPECT_TRUE(play.Until([] { return Scenes::ActiveName() == "Map"; }));
  EXPECT_TRUE(MainManager::state.firstTimePlayPlokieIntro);

  play.Restart(3600);
  play.WaitFor("Title/Play");
  EXPECT_FALSE(play.Shows("GDPR")) << "the answers were kept";
  EXPECT_FALSE(PlayerPrefsManager::state.CCPAaccepted);
}

}  // namespace
