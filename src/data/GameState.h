// The state of the whole game, which scenes, panels, effects and the board read and write directly: `mainState.lives`.
// The main manager keeps its clock and lives running, and knows it as `MainManager::state`. Main thread only.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/Math.h"
#include "events/StarTournamentLeagues.h"

class PlokConfigurations;
class PlokPlayerProgress;
struct Level;
struct LevelData;
struct Sprite;

enum class GameMode { SAGA, BONUS, EVENT };
enum class LevelMode { HISTORY, FARM, EXTRA };

// A level's index counts from 0, its number from 1. Times are seconds of the game clock.
struct MainManagerState {
  // The program
  bool pausedApp = false;      // also while the player is on an outside page
  std::string version;         // "1_4_2"
  std::string scene = "Home";  // or "Map", "Game"; set before the scene loads
  bool firstSession = false;
  std::string userAdvertisingId;
  std::int64_t tmspInSeconds = 0;          // now, in steps of about a second
  float clockCounter = 1;                  // until the next step
  std::int64_t tmspInSecondsFirebase = 0;  // of the last saved level result
  float shakeCamera = 0;                   // decays by itself
  bool m_unloadRequired = false;
  float m_nextUnload = 0;
  int m_unloadCount = 0;

  // The level being chosen or played
  std::shared_ptr<Level> currentLevel;
  std::shared_ptr<LevelData> currentLevelPart;
  GameMode gameMode = GameMode::SAGA;
  LevelMode levelMode = LevelMode::HISTORY;
  std::string levelGuid = "00000000-0000-0000-0000-000000000000";  // of this attempt
  bool isLevelExtra = false;
  bool PlayingInTornament = false;
  std::shared_ptr<const Sprite> sprGameBackground;
  bool rowOn = false, starOn = false, colOn = false;  // blasters to start the next level with
  bool videoRewardStartLevel = false;
  int openSkyDoorBonusLevelId = 0;  // 0: none

  // What the map still has to show
  bool advanceLevel = false, advanceLevelExtra = false;
  int addStarsToLevel = 0;
  int flyingHearts = 0, flyingCoins = 0;
  bool firstTimePlayPlokieIntro = false;
  int plokieUnlockedBooster = 0;  // 1 row, 2 star, 3 column

  // The player's progress
  int worldLevelId = 0;  // the furthest level reached
  int worldLevelNum = 1;
  int score = 0, stars = 0, cups = 0;
  StarTournamentLeagues currentLeague = StarTournamentLeagues::TOURNAMENT_WOOD;
  std::string previousLeagueID, starTournamentFinishDateTime;
  std::string userName;
  bool hatTrickSeen = false;
  int hatTrickItems = 0;             // 0 to 3
  int hatTrickEnabledSegments = 10;  // 10: all
  int wildBrickTutorialLevel = 10;

  // Lives
  int lives = 5;
  std::int64_t livesNextLifeRestoreTime = 0;  // 0: none is missing
  std::int64_t livesNextLifeRemainingTime = 0;
  std::int64_t livesInfiniteRemainingTime = 0;

  // Friends
  std::int64_t facebookNotificationsTimeCheck = 0;  // 0: check now
  std::string facebookLifeObject;

  // Looks
  int brickDefaultScore = 10;
  int levelDefaultHeight = 10;          // rows on the screen
  int levelDefaultHeightAdjusted = 10;  // the same on this screen: more on a tall one
  Vec2 size{1.16f, 1.16f};              // of a brick's rectangle
  Vec2 pivot{0.5f, 0.5f};
  std::vector<std::shared_ptr<const Sprite>> sprGUI2;
  std::array<Color, 10> bricksColorsArray{Color::Hex(0xFFFFFF), Color::Hex(0xE90016), Color::Hex(0xFFDB11),
                                          Color::Hex(0x095DF0), Color::Hex(0x00A41E), Color::Hex(0xFC760A),
                                          Color::Hex(0xCC15F3), Color::Hex(0x323232), Color::Hex(0xFFFFFF),
                                          Color::Hex(0xC3CADA)};

  // Made on first use: see MainManager::configurations, userProgress.
  std::shared_ptr<PlokConfigurations> _configurations;
  std::shared_ptr<PlokPlayerProgress> _userProgress;
};

extern MainManagerState mainState;
