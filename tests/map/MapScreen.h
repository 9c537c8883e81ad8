// The scene "Map" with the game's real services, for a player who has come so far, as the board leaves him.
// PICTURES=/tmp/map ./build/test/plok_tests --gtest_filter='Map*' saves what it looks like on the way.
#pragma once

#include <gtest/gtest.h>

#include "data/DataManager.h"
#include "data/PlayerPrefsManager.h"
#include "data/state/HatTrickState.h"
#include "data/state/LevelState.h"
#include "data/state/MapState.h"
#include "data/state/ProgramState.h"
#include "data/state/ProgressState.h"
#include "engine/Driver.h"
#include "engine/Log.h"
#include "game/Game.h"
#include "map/Map.h"
#include "map/MapLevel.h"
#include "shell/IQueueManager.h"
#include "shell/MainManager.h"
#include "shell/StackableWindow.h"

class MapScreen : public testing::Test {
 protected:
  struct Shape {
    int width = 720, height = 1280;
  };
  ~MapScreen() override {
    SetLogSink({});
    EXPECT_EQ(errors, "");
  }

  // A new game whose player has won so many levels, each with so many stars. The map is not open yet.
  void Begin(int won, int stars = 2) { Begin(won, stars, {}); }
  void Begin(int won, int stars, Shape shape) {
    play.reset();
    play = std::make_unique<Driver>(
        [this](Engine& engine) { PrepareGame(engine, options); },
        EngineOptions{.drawing = Pictures() != nullptr,
                      .width = shape.width,
                      .height = shape.height,
                      .content = content,
                      .data = fmt::format("{}/{}", std::getenv("XDG_DATA_HOME"), ++games),
                      .seed = 5});
    play->Frames(2);
    SetLogSink([this](Severity severity, std::string_view line) {
      if (severity == Severity::ERROR) errors += std::string(line) + "\n";
    });
    progressState.worldLevelId = won == All ? Levels() : won;
    progressState.worldLevelNum = progressState.worldLevelId + 1;
    hatTrickState.hatTrickSeen = true;
    for (int num = 1; num < progressState.worldLevelNum; num++) SetStars(num, stars);
  }
  void SetStars(int num, int stars) {
    auto& level = *LevelNo(num);
    level.section->monumentStars[std::size_t((num - 1) / 5 % 3)] += stars - level.status.stars;
    level.status.stars = stars;
  }
  // The level was just played, and has so many stars now.
  void Played(int num, int stars) {
    levelState.currentLevel = LevelNo(num);
    mapState.addStarsToLevel = stars - levelState.currentLevel->status.stars;
    SetStars(num, stars);
    if (num == progressState.worldLevelNum) {
      if (num % 15 == 0) PlayerPrefsManager::SetGameOnBonusLevelId(num - 1);
      progressState.worldLevelId++, progressState.worldLevelNum++;
      mapState.advanceLevel = true;
    }
    DataManager::Instance()->SavePlayerLevel(num, levelState.currentLevel->status, true);
  }
  void Open() {
    programState.scene = "Map";
    Scenes::Load("Map");
    play->Frames(2);
  }
  bool HandsOver(double seconds = 15) {
    return play->Until([] { return Map::Instance->dragActive; }, seconds);
  }
  // The map, open and the player's, with no window to come.
  void Enter() {
    Open();
    ASSERT_TRUE(HandsOver());
    Queue().ClearQueue();
    play->Play(0.5);
  }

  bool WindowOpen() const { return !MainManager::Instance->windowsList.empty(); }
  // The player sends away whatever window comes, and then moves the map.
  testing::AssertionResult CanBeDragged() {
    if (!HandsOver()) return testing::AssertionFailure() << "the map never hands over\n" << play->Tree();
    for (int i = 0; i < 8 && play->Until([this] { return WindowOpen(); }, 1.5); i++) {
      play->Play(1.5);
      play->Back();
    }
    const float before = Scrolled(), way = before < 1 ? -2 : 2;
    play->Drag({0, 0}, {0, way});
    if (std::abs(Scrolled() - before) < 0.5f)
      return testing::AssertionFailure() << "it doesn't move\n" << play->Tree();
    return testing::AssertionSuccess();
  }
  static float Scrolled() { return -Map::Instance->containerRt->position.y; }

  static int Levels() { return int(DataManager::Instance()->levelList.size()); }
  static std::shared_ptr<Level> LevelNo(int num) {
    return DataManager::Instance()->levelList.at(std::size_t(num - 1));
  }
  static IQueueManager& Queue() { return *ServiceLocator::Resolve<IQueueManager>(); }
  static const char* Pictures() { return std::getenv("PICTURES"); }
  void Look(const std::string& name) const {
    if (Pictures()) play->SavePicture(fmt::format("{}/{}.png", Pictures(), name));
  }

  static constexpr int All = -1;
  GameOptions options;
  std::string content;  // empty: the game's own
  std::string errors;
  int games = 0;  // begun, each in a folder of its own
  std::unique_ptr<Driver> play;
};
