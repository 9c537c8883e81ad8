// The hosted game backend: player data, leaderboards, clans. Its object is inactive until the player is far enough.
#pragma once

#include <functional>
#include <string>

#include "engine/Prefs.h"
#include "engine/Scene.h"

class GameSparksManager : public Component {
 public:
  static inline Once<GameSparksManager> m_instance;

  std::function<void()> OnPlayerDataLoaded;
  int m_score = 0;  // the level that the backend knows

  virtual int MinLevelForGameSparks() const = 0;
  virtual std::string PlayerId() const { return {}; }       // empty until the player's data is there
  virtual std::string LeagueNameKey() const { return {}; }  // "TOURNAMENT_GOLD"; empty before the player has one
  virtual void SetPlayerLevel(int level) = 0;
  virtual void PostToGlobalLeaderboard(int score1, int score2, int score3,
                                       std::function<void(bool)> callback) = 0;
  virtual void PostToAllChallenges(int points) = 0;  // the clan's and the friends' that run now
  virtual void SaveGame(const std::string& base64, int premiumCurrency, int lives,
                        std::function<void(bool)> callback) = 0;

  // What clan mates gave and the player has not collected yet, by its kind: "LIVES".
  int GetDonatedResources(const std::string& type) const { return Prefs::GetInt("RESOURCE_" + type); }
  void SetDonatedResources(const std::string& type, int amount) {
    if (amount < 1) return Prefs::DeleteKey("RESOURCE_" + type);
    Prefs::SetInt("RESOURCE_" + type, amount);
  }
};
