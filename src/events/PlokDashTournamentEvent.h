// The board of a race, as the server sends it for the player's group of racers: how far everybody has come,
// the player's own entry with its prize, and the map levels that are the race's steps.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "data/records/DashEvents.h"

enum class TournamentStatus { NONE, PENDING, RUNNING, FINISHED };
enum class PrizeStatus { UNKNOWN, NONE, NO_PRIZE, CLAIMED, UNCLAIMED };

struct ScoreData {
  int levelsCompleted = 0;  // steps of the race
  std::int64_t lastLevelCompletedTimestamp = 0;

  void Bind(auto& f) {
    f("levelsCompleted", levelsCompleted)("lastLevelCompletedTimestamp", lastLevelCompletedTimestamp);
  }
};

// What is posted after a step.
struct ScoreInfo {
  ScoreData scoreData;
  void Bind(auto& f) { f("scoreData", scoreData); }
};

struct UserScore {
  std::string userId;
  int position = 0;  // 1 is first
  std::optional<std::string> name, countryCode;
  std::optional<ScoreData> scoreData;
  std::optional<std::string> gameStatus;

  int Steps() const { return scoreData ? scoreData->levelsCompleted : 0; }
  std::string GetUserName(bool isPlayer) const;  // as it was written: not yet fit for a label

  void Bind(auto& f) {
    f("userId", userId)("position", position)("name", name)("countryCode", countryCode);
    f("scoreData", scoreData)("gameStatus", gameStatus);
  }
};

struct PlayerScore : UserScore {
  std::optional<std::string> prizeStatus;  // the name of a PrizeStatus
  std::optional<std::vector<DashConfig::Sku>> prizes;

  PrizeStatus GetPrizeStatus() const;

  void Bind(auto& f) {
    UserScore::Bind(f);
    f("prizeStatus", prizeStatus)("prizes", prizes);
  }
};

struct DashEventConfig {
  std::vector<int> levels;  // their numbers, in the order in which they are played
  void Bind(auto& f) { f("levels", levels); }
};

struct PlokDashTournamentEvent {
  std::string id;
  std::int64_t bucket = 0;                               // the player's group
  std::string status;                                    // the name of a TournamentStatus
  std::int64_t eventStart = 0, eventEnd = 0, start = 0;  // Unix seconds
  std::optional<std::int64_t> end;
  std::vector<UserScore> leaderboard;
  PlayerScore user;
  DashEventConfig config;

  TournamentStatus GetTournamentStatus() const;
  std::int64_t GetTimeLeft() const;                     // seconds; without an end, the largest number
  std::vector<UserScore> GetSortedLeaderBoard() const;  // by id, so that nobody changes lanes
  std::string EntryKey() const;                         // the same as long as race, group and player are

  void Bind(auto& f) {
    f("id", id)("bucket", bucket)("status", status)("eventStart", eventStart)("eventEnd", eventEnd);
    f("start", start)("end", end)("leaderboard", leaderboard)("user", user)("config", config);
  }
};
