// The way from the race's window into a level and back. A race's level borrows the place of the current
// level; won, lost or left, it ends on the map with the race's window open. The race's manager owns it.
#pragma once

#include <memory>
#include <optional>
#include <string>

class DashEventManager;
struct Level;

class DorraDashGamePlayManager {
 public:
  explicit DorraDashGamePlayManager(DashEventManager& manager) : dash(manager) {}

  bool HasUserCompletedEvent() const;  // the time is up, or the board counts all steps
  bool DoesUserDeservePrize() const;

  // For a board that has just been fetched. False: no level begins.
  bool StartNextLevel();
  void LevelWon();
  void LevelCompleted();
  void QuitLevel();
  void ClearPassedPosition();  // for developers: posts the first step as won
  void OnSceneLoaded(const std::string& scene);

  // From the start of a level until its scene is gone: bricks that still fall under the curtain, and a race
  // that ends meanwhile, don't make it a level of the map.
  bool IsPlaying() const { return regular.has_value(); }

 private:
  struct RegularLevel {
    std::shared_ptr<Level> level;
    bool isLevelExtra = false;
  };
  struct Step {
    int level = 0;      // its number
    std::string entry;  // for which it is played
    bool won = false;
  };

  DashEventManager& dash;
  std::optional<RegularLevel> regular;
  std::optional<Step> step;  // until its level is completed or left
};
