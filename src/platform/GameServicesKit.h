// The platform's game services, which keep a player's achievements, and their twin on a desktop.
// Main thread; every callback comes once, and never inside the call.
#pragma once

#include <functional>
#include <set>
#include <string>
#include <vector>

#include "engine/Callback.h"

class IGameServicesKit {
 public:
  virtual ~IGameServicesKit() = default;
  virtual bool IsSupported() const = 0;  // false: this platform has none, and nothing else is called
  virtual void EnableDebugLog() = 0;
  virtual void Activate() = 0;
  virtual void Authenticate(Callback<bool> done) = 0;
  virtual void SignOut() = 0;
  virtual void ShowAchievements() = 0;
  virtual void ReportProgress(const std::string& id, double percent, Callback<bool> done) = 0;
};

// Whoever sits here is the player. What is unlocked stands in "achievements.txt" of the data folder, one id a
// line. Showing it is the game's part.
class LocalGameServices final : public IGameServicesKit, public Tracked {
 public:
  struct Screens {
    std::function<void(const std::set<std::string>& unlocked)> showList;
    std::function<void(const std::string& id)> announce;  // a new one
  };
  explicit LocalGameServices(Screens screens) : screens(std::move(screens)) {}

  bool IsSupported() const override { return true; }
  void EnableDebugLog() override { logs = true; }
  void Activate() override;
  void Authenticate(Callback<bool> done) override;
  void SignOut() override { signedIn = false; }
  void ShowAchievements() override { screens.showList(Unlocked()); }
  void ReportProgress(const std::string& id, double percent, Callback<bool> done) override;

 private:
  static std::set<std::string> Unlocked();

  Screens screens;
  std::vector<std::pair<Callback<bool>, bool>> answers;  // for the next frame
  bool signedIn = false, logs = false;
};
