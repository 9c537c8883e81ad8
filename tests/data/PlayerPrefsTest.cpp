// Settings and counters, from one start of the game to the next.
#include "data/PlayerPrefsManager.h"

#include <random>

#include "data/state/ProgramState.h"
#include "engine/Engine.h"
#include "engine/Enum.h"
#include "engine/Files.h"
#include "engine/Log.h"
#include "engine/Prefs.h"

namespace {

using P = PlayerPrefsManager;

// Gives each test a running engine without drawing and the loaded preferences. A test changes
// values through P or directly in state, calls Start, and then sees what was really stored. state
// refers to the manager's own static object, so it stays valid when the engine is replaced, and
// its content is whatever the last Init or setter left there.
class PlayerPrefs : public testing::Test {
 protected:
  PlayerPrefs() { Start(); }
  // As if the game had ended and started anew.
  void Start() {
    // Ends the old engine before the new one is built. The assignment alone would build the new
    // one first, and two would exist for a moment.
    engine.reset();
    engine = std::make_unique<Engine>(EngineOptions{.drawing = false});
    P::Init();
  }
  PlayerPrefsState& state = P::state;
  std::unique_ptr<Engine> engine;
};

TEST_F(PlayerPrefs, AFreshInstallation) {
  EXPECT_TRUE(state.settingsMusicOn && state.settingsSoundOn && state.settingsAlertsOn);
  EXPECT_EQ(state.settingsLanguage, "EN");
  EXPECT_TRUE(state.CCPAaccepted && !state.CCPAdisplayed && !state.GDPRaccepted);
  EXPECT_EQ(state.levelExtraNum, 16);
  EXPECT_EQ(state.coinOfferType, CoinOfferType::COIN_OFFER);
  EXPECT_EQ(state.coinOfferShowInLevel, 15);
  EXPECT_EQ(state.videoAdExtraLife, 7);
  EXPECT_EQ(state.dynamicSeed, DynamicSeed::DCBA);
  EXPECT_EQ(state.dailyRewardWeekday, -1);
  // The segment has no fixed first value, so only its range can be checked here. What matters is
  // that the next start finds the same one.
  EXPECT_TRUE(state.segment >= 0 && state.segment <= 9);
  // A copy is needed, because state is a reference and Start loads into the same object.
  const int segment = state.segment;
  Start();
  EXPECT_EQ(state.segment, segment);
}

TEST_F(PlayerPrefs, ChangesLastUntilTheNextStart) {
  P::SetSettingsMusic();
  P::SetSettingsRate(true, false);
  // The false in this second call must not take back what the first one set: both flags are
  // expected to be true after the restart.
  P::SetSettingsRate(false, true);
  P::DeclineCCPA();
  // Larger than 32 bits can hold, so it only comes back whole if it is stored as a wider number.
  // SetLives is what stores the value written here by hand.
  state.livesLastLifeRestoreTime = 63'000'000'123;
  P::SetLives();
  // The clock is set by hand so that the end of the offer is known: 64,000,000,000 plus 172,800
  // seconds, which is two days.
  programState.tmspInSeconds = 64'000'000'000;
  P::SetStoreOffer(StoreOfferType::BUNDLE_STARTER);
  // True only for the first time ever. The second call and the one after the restart give false,
  // while Z has a mark of its own.
  EXPECT_TRUE(P::SetFirstCombinationT());
  EXPECT_FALSE(P::SetFirstCombinationT());
  Start();
  EXPECT_FALSE(state.settingsMusicOn);
  EXPECT_TRUE(state.settingsRated && state.settingsRatedGift);
  EXPECT_TRUE(!state.CCPAaccepted && state.CCPAdisplayed);
  EXPECT_EQ(state.livesLastLifeRestoreTime, 63'000'000'123);
  EXPECT_TRUE(state.storeOfferOn);
  EXPECT_EQ(state.storeOfferTo, 64'000'172'800);
  EXPECT_FALSE(P::SetFirstCombinationT());
  EXPECT_TRUE(P::SetFirstCombinationZ());
}

TEST_F(PlayerPrefs, ExtraLevelsGoRoundAndBeginOneFurther) {
  // One step from 98 reaches the end for 100 levels. The round begins again at 17, which is the
  // first extra level, 16, moved on by one.
  state.levelExtraNum = 98;
  P::SetLevelExtra(100, 1);
  EXPECT_EQ(state.levelExtraNum, 17);
  // With the offset at 30 the next round starts from 16 again instead of moving on. The step of -9
  // below would lead to 7, but 16 is the lowest.
  state.levelExtraNumRestartOffset = 30;
  P::SetLevelExtra(100, 200);
  EXPECT_EQ(state.levelExtraNum, 16);
  P::SetLevelExtra(100, -9);
  EXPECT_EQ(state.levelExtraNum, 16);
}

TEST_F(PlayerPrefs, DynamicDifficulty) {
  struct Case {
    int seed, frequency, value, limit, newSeed, newFrequency;
  };
  // The seed goes down by value but not below limit: 5 - 2 = 3, and 1 stays 1. With the seed at 0
  // the frequency moves instead: 0 becomes value, 2, then 2 goes down to 1 and stays there.
  for (auto& c : {Case{5, 0, 2, 1, 3, 0},
                  {1, 0, 2, 1, 1, 0},
                  {0, 0, 2, 1, 0, 2},
                  {0, 1, 2, 1, 0, 1},
                  {0, 2, 2, 1, 0, 1}}) {
    P::SetDynamicSeed(DynamicSeed(c.seed), c.frequency);
    P::SetDynamicSeedReduce(c.value, c.limit);
    EXPECT_EQ(int(state.dynamicSeed), c.newSeed);
    EXPECT_EQ(state.dynamicSeedFrequency, c.newFrequency);
  }
  // Three lives are lost, the last one with the flag for being out of lives. Completing the level
  // moves the 3 into the first place of the history and clears the counters; the next level, with
  // one life lost, pushes it on to the second.
  for (int i = 0; i < 3; i++) P::SetDynamicLivesOnLevelInc(i == 2);
  P::SetDynamicLevelCompleted(DynamicSeed::ABC, 1);
  P::SetDynamicLivesOnLevelInc(false);
  P::SetDynamicLevelCompleted(DynamicSeed::ABC, 1);
  Start();
  EXPECT_EQ(state.dynamicLivesLost, 0);
  EXPECT_EQ(state.dynamicLivesLostOnLevel1Before, 1);
  EXPECT_EQ(state.dynamicLivesLostOnLevel2Before, 3);
  EXPECT_EQ(state.dynamicOutOfLives, 0);

  // Each purchase eases the next levels, the first one most.
  for (int due : {7, 5, 3}) {
    // Clears what the purchase before has left, so that due shows the effect of this one alone.
    P::SetDynamicEasyOn(-9);
    P::SetIAP(1, 20);
    EXPECT_EQ(state.dynamicEasyOn, due);
  }
  // Coming from 3, this ends at 7 and not at 10.
  P::SetDynamicEasyOn(7);
  EXPECT_EQ(state.dynamicEasyOn, 7);
}

TEST_F(PlayerPrefs, CountersKeepTheirRange) {
  // Two calls more than the 7 there are, so the counter has to stop at 0. A new day then fills it
  // up again.
  for (int i = 0; i < 9; i++) P::SetVideoAdRewardExtraLife(false);
  EXPECT_EQ(state.videoAdExtraLife, 0);
  P::SetVideoAdRewardDay(700000);
  EXPECT_EQ(state.videoAdExtraLife, 7);
  for (int i = 0; i < 5; i++) P::SetHatTrickItems(false);
  EXPECT_EQ(state.hatTrickItems, 3);
  // More upgrades than there are offers: the type stays at EMPTY, and -1 is then the level to show
  // it in.
  for (int i = 0; i < 6; i++) P::UpgradeCoinOffer(40);
  EXPECT_EQ(state.coinOfferType, CoinOfferType::EMPTY);
  EXPECT_EQ(state.coinOfferShowInLevel, -1);
}

TEST_F(PlayerPrefs, AnAccountThatLeavesIsForgottenButForItsId) {
  state.facebookID = "17";
  state.facebookUserName = "Ada";
  P::SetFacebook();
  P::ResetFacebook();
  // Checked before and after the restart, because the id has to be gone from memory as well as
  // from the stored settings.
  EXPECT_EQ(state.facebookID, "");
  Start();
  EXPECT_EQ(state.facebookID, "");
  EXPECT_EQ(state.facebookUserName, "");
  EXPECT_EQ(state.facebookLastID, "17");
}

TEST_F(PlayerPrefs, LanguagesFollowOneAnother) {
  state.languageConfigs.languages = {{"EN", ",", false}, {"DE", ".", false}, {"JP", ",", true}};
  // The last language is followed by the first, and so is one that isn't in the list. Looking up a
  // configuration is strict about case, so "de" finds nothing.
  EXPECT_EQ(P::GetNextLanguage("DE").language, "JP");
  EXPECT_EQ(P::GetNextLanguage("JP").language, "EN");
  EXPECT_EQ(P::GetNextLanguage("??").language, "EN");
  EXPECT_FALSE(P::GetLanguageconfig("de"));
  P::SetSettingsLanguage(*P::GetLanguageconfig("DE"));
  Start();
  EXPECT_EQ(state.settingsLanguage, "DE");
  EXPECT_EQ(state.settingsLanguageMilSeparator, ".");
  // Even without a list there is an answer, EN, so callers need not check for an empty one.
  state.languageConfigs.languages.clear();
  EXPECT_EQ(P::GetNextLanguage("DE").language, "EN");
}

// Values that no version of the game wrote come back into their range.
TEST_F(PlayerPrefs, StrangeValues) {
  struct Case {
    const char* key;
    int value;
  };
  // Written past the manager, whose setters would not let them through. Switches and enums out of
  // range fall back to their default, which is why 2 gives false for storeOfferOn but 8 gives true
  // for settingsMusicOn. Counters go to the nearest end: 700 becomes 7 and -1 becomes 0.
  for (auto& c : {Case{"storeOfferOn", 2},
                  {"dynamicSeed", 99},
                  {"coinOfferType", -4},
                  {"dynamicEasyOn", 700},
                  {"videoAdStartLevelBlaster", -1},
                  {"SEGMENT", 57},
                  {"settingsMusicOn", 8}})
    Prefs::SetInt(c.key, c.value);
  // A number followed by other text is not read as 12 but counts as no number at all.
  Prefs::SetString("livesInfiniteToStr", "12 o'clock");
  Start();
  EXPECT_FALSE(state.storeOfferOn);
  EXPECT_EQ(state.dynamicSeed, DynamicSeed::DCBA);
  EXPECT_EQ(state.coinOfferType, CoinOfferType::COIN_OFFER);
  EXPECT_EQ(state.dynamicEasyOn, 7);
  EXPECT_EQ(state.videoAdStartLevelBlaster, 0);
  EXPECT_TRUE(state.segment >= 0 && state.segment <= 9);
  EXPECT_TRUE(state.settingsMusicOn);
  EXPECT_EQ(state.livesInfiniteTo, 0);
}

// Whatever the disk did to the file, the game starts, with values that it can use.
TEST_F(PlayerPrefs, SurviveDamage) {
  P::SetIAP(1, 20);
  P::SetLives();
  P::SetFirstTimeLogIn();
  // Ended without a new start, so the good file is read while no engine exists. Start can deal
  // with the empty pointer.
  engine.reset();
  const std::string file = Files::DataFolder() + "/settings";
  const std::string good = Files::Read(file).value();
  std::mt19937 random(5);
  // Keeps what is logged about 200 damaged files out of the test's output; the empty sink at the
  // end takes this one away again.
  SetLogSink([](Severity, std::string_view) {});
  for (int run = 0; run < 200; run++) {
    // Each run damages a fresh copy, so the harm doesn't add up: up to 20 bytes get a random
    // value, and up to 59 are cut from the end.
    std::string text = good;
    for (int i = 0; i < 20; i++) text[random() % text.size()] = char(random() % 256);
    text.resize(text.size() - random() % 60);
    Files::Write(file, text);
    Start();
    ASSERT_TRUE(state.segment >= 0 && state.segment <= 9);
    // A value outside the enum would have no name, so this shows that the seed is one of the known
    // ones.
    ASSERT_FALSE(EnumName(state.dynamicSeed).empty());
  }
  SetLogSink({});
}

}  // namespace
