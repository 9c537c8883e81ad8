// What the device remembers of the player's race: which one was joined, the last step won in it, and whether
// a claim has been sent whose goods haven't been given yet. Every change is saved at once. The race's manager
// owns it.
#pragma once

#include <optional>
#include <string>

struct PlokDashTournamentEvent;

class DashEventPersistentStateHandler {
 public:
  static std::string JoinedTournament();  // empty: none
  static void SetJoinedTournament(std::optional<std::string> id);
  static void Forget();  // the race and all steps

  static std::string LastRacer();  // the account that has last joined a race on this device
  static void SetLastRacer(const std::string& userId);

  // What follows is kept for each group of racers; this says which is meant.
  void Follow(const std::string& raceId, const PlokDashTournamentEvent& board);

  std::optional<int> CurrentCompletedLevel() const;  // a level's number
  void SetCurrentCompletedLevel(int level);          // never goes back

  bool Claiming() const;
  void SetClaiming(bool claiming);

 private:
  std::string bucketKey;    // "RACE_BUCKET"
  std::string claimingKey;  // of the preference, one for each player
};
