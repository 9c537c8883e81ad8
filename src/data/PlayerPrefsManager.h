// Every local setting, consent answer and gameplay counter, mirrored from the preference store. `Init` reads
// them once at start-up; from then on anybody reads `PlayerPrefsManager::state`, and every change goes
// through an operation here, and is on the disk by the end of the frame. Main thread only.
// The keys stand in disk/PlayerPrefsManager.cpp; all else that is stored, in WhatIsStored.md.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "data/Level.h"
#include "engine/Time.h"

enum class StoreOfferType { NONE, PIGGY_BANK, BUNDLE_STARTER };
enum class CoinOfferType { NONE, COIN_OFFER, COIN_OFFER_SUPER, COIN_OFFER_MEGA, EMPTY };

struct LanguageConfig {
  std::string language;           // the code, "EN"
  std::string thousandSeparator;  // may be empty
  bool reloadLanguageFont = false;
  void Bind(class Fields& f);
};
struct LanguageConfigs {
  std::vector<LanguageConfig> languages;
  void Bind(class Fields& f);
};

struct PlayerPrefsState {
  std::vector<std::string> bannedLanguages{"ZH", "TR", "KO"};  // the language switch skips them
  LanguageConfigs languageConfigs;                             // in the order of the file
  bool enableDeltaDNA = false;                                 // analytics may start and send
  DateTime startingTime;                                       // of the launch
  float lastGameLoadingTime = 0;                               // seconds from there to the title

  std::string countryCode;
  bool GDPRaccepted = false;
  bool CCPAaccepted = true;
  bool CCPAdisplayed = false;
  std::string ccpaRegion, ccpaCountryCode;

  bool settingsMusicOn = true, settingsSoundOn = true, settingsAlertsOn = true;
  std::string settingsLanguage = "EN";
  std::string settingsLanguageMilSeparator;
  bool settingsRated = false, settingsRatedGift = false;
  bool settingsRecommended = false, settingsRecommendedGift = false;
  int settingsScoreRewardBundle = 0;
  bool settingsUndoTutorialShown = false;
  bool settingsWildBrickTutorialShown = false;
  bool settingsShieldBrickTutorialShown = false;
  bool settingsPlokieMatchHelp = false;

  int gameOnBonusLevelId = 0;  // the bonus level being played; 0: none
  int dailyRewardDay = 0, dailyRewardWeekday = -1, catchUpsUsed = 0;
  int dailyRewardYear = 0;  // in which that day was noted; 0: by an older version
  int videoAdDay = 0, videoAdExtraLife = 7;
  int videoAdStartLevelBlaster = 0;  // 0 row, 1 star, 2 column

  std::string facebookID, facebookUserName, facebookUserImageURL, facebookLastID;
  bool facebookLiked = false;

  // UTC seconds; the texts are the stored ones, of the game clock.
  std::int64_t livesLastLifeRestoreTime = 0, livesInfiniteFrom = 0, livesInfiniteTo = 0;
  std::string livesLastLifeRestoreTimeStr = "0", livesInfiniteFromStr = "0", livesInfiniteToStr = "0";

  int hatTrickItems = 0;
  int levelExtraNum = 16, levelExtraNumRestartOffset = 16;

  StoreOfferType storeOfferType = StoreOfferType::NONE;
  bool storeOfferOn = false;
  int storeOfferShowInLevel = 0;
  std::int64_t storeOfferFrom = 0, storeOfferTo = 0;
  std::string storeOfferFromStr, storeOfferToStr;
  CoinOfferType coinOfferType = CoinOfferType::COIN_OFFER;
  int coinOfferShowInLevel = 15;  // -1: never
  int purchaseIAPLastBuyWorldLevel = 0, purchaseIAPCount = 0, purchaseIAPLastBuyTier = 0;

  int dynamicEasyOn = 0;  // easy levels still due, 0 to 7
  DynamicSeed dynamicSeed = DynamicSeed::DCBA;
  int dynamicSeedFrequency = 0;  // 0: no bound
  int dynamicLastDayPlayed = 0, dynamicDaysOnLevel = 0, dynamicContinuesOnLevel = 0;
  int dynamicOutOfLives = 0, dynamicLivesLost = 0;
  int dynamicLivesLostOnLevel1Before = 0, dynamicLivesLostOnLevel2Before = 0;
  int dynamicLivesLostOnLevel3Before = 0, dynamicLivesLostOnLevel4Before = 0;

  bool firstTimeCombinationL = false, firstTimeCombinationZ = false, firstTimeCombinationT = false;
  bool firstTimeCombinationI = false, firstTimeCombinationO = false, firstTimeCombination5 = false;

  int testAB = 0;
  int streakBonusIndex = 0;
  std::string FirstLogInDate;  // a day number
  bool RetentionD2Sent = false, RetentionD7Sent = false;
  int segment = -1;  // 0 to 9, drawn once for each installation
  std::string timeLastFreeGiftClaimed;
};

class PlayerPrefsManager {
 public:
  static constexpr std::string_view DEFAULT_LANGUAGE = "EN";

  static inline PlayerPrefsState state;

  static void Init();
  static void GetGDPR();
  static void GetSettings();
  static void GetGame();
  static void GetDailyReward();
  static void GetVideoAdReward();
  static void GetFacebook();
  static void GetLives();
  static void GetHatTrick();
  static void GetLevelExtra();
  static void GetStoreOffer();
  static void GetCoinOffer();
  static void GetIAP();
  static void GetDynamic();
  static void GetFirstTimeCombination();
  static void GetTestAB();
  static void GetCCPA();
  static void GetCCPADisplayed();
  static void GetCCPALocation();
  static void GetStreakBonusIndex();
  static void GetFirstTimeLogIn();
  static void GetRetentionD2();
  static void GetRetentionD7();

  // ---- Languages
  static void setAvailableLanguages();
  static std::optional<LanguageConfig> GetLanguageconfig(std::string_view language);
  // The first one after the last, or for a stranger.
  static LanguageConfig GetNextLanguage(std::string_view language);
  static void SetSettingsLanguage(const LanguageConfig& languageConfig);
  static void SpeakForNow(const std::string& code);  // the player's own choice stays stored
  static bool LanguageIsKnown();                     // from the first launch on

  // ---- Consent and place
  static void SetGDPR();
  static void AcceptCCPA();
  static void DeclineCCPA();
  static void SetCCPADisplayed();
  static void ToggleCCPA();
  static void SetCCPALocation(std::string_view countryCode, std::string_view regionCode);
  static void SetCountryCode(std::string_view country);

  // ---- Settings. Those without argument flip their flag, or set what can only become true.
  static void SetSettingsMusic();
  static void SetSettingsSound();
  static void SetSettingsAlerts();
  static void SetSettingsPlokieMatchHelp(bool on);
  static void ToggleHints();
  static void SetSettingsRate(bool rate, bool gift);
  static void SetSettingsRecommend(bool recommend, bool gift);
  static void SetSettingsUndoTutorialShown();
  static void SetSettingsWildBrickTutorialShown();
  static void SetShieldBrickTutorialShown();
  static void SetSettingsScoreRewardBundle();

  // ---- Game and rewards
  static void SetGameOnBonusLevelId(int bonusLevelId);
  static void SetDailyReward(int day, int weekday, int catchUps);
  static void SetVideoAdRewardExtraLife(bool reset);
  static void SetVideoAdRewardStartLevel();
  static void SetVideoAdRewardDay(int day, bool refill = true);
  static void SetHatTrickItems(bool reset);
  static void SetLevelExtra(int levelCount, int inc);
  static void SetStreakBonusIndex(int index);
  static void SetTestAB(int testValue);  // not in use
  static void GetTimeLastFreeGiftClaimed();
  static void SetTimeLastFreeGiftClaimed();

  // ---- Social and identity
  static void SetFacebook();
  static void ResetFacebook();
  static void SetFacebookLastID();
  static void SetFacebookLiked();
  static std::string ZkvId() { return GetPlayerZkvId(); }
  static std::string GetPlayerZkvId();
  static void SetZkvId(std::string_view id);
  static std::string IDFA();
  static void SetIDFA(std::string_view id);
  static std::string IDFAStatus();
  static void SetIDFAStatus(std::string_view status);
  static bool ShowIDFAPopUp();
  static void SetIDFAShowPopUp(int value);
  static int TrackingPopUpNumber();
  static void SetTrackingPopUp(int i);

  // ---- Lives and offers
  static void SetLives();
  static std::int64_t LivesStoredAt();  // UTC seconds, by a clock that may have been set since
  static std::optional<std::int64_t> SecondsSinceLivesWereStored();  // none: the machine has started anew
  static void SetStoreOffer(StoreOfferType type);
  static void SetStoreOfferNext(StoreOfferType type, int showInLevel);
  static void UpgradeCoinOffer(int showInLevel);  // not in use
  static void SetIAP(int tier, int worldLevel);

  // ---- Dynamic difficulty: the board decides, these keep
  static void SetDynamicEasyOn(int value);
  static void SetDynamicSeed(DynamicSeed seed, int frequency);
  static void SetDynamicSeedReduce(int value, int limit);
  static void SetDynamicLevelCompleted(DynamicSeed seed, int frequency);
  static void SetDynamicLastDayPlayed(int today, int passedDays);
  static void SetDynamicLivesOnLevelInc(bool outOfLives);
  static void SetDynamicContinuesOnLevel();

  // ---- True only the first time, for ever
  static bool SetFirstCombinationL();
  static bool SetFirstCombinationZ();
  static bool SetFirstCombinationT();
  static bool SetFirstCombinationI();
  static bool SetFirstCombinationO();
  static bool SetFirstCombination5();

  static void SetFirstTimeLogIn();
  static void SetRetentionD2Sent();
  static void SetRetentionD7Sent();
};
