// Tells friends about the game through the platform's dialog. Each text ends with a link to the game's page
// in the player's language. Nobody learns whether the player went through with it.
#pragma once

#include <string>

class INativeShare {
 public:
  virtual ~INativeShare() = default;
  virtual void InviteFriends() = 0;
  // These two share nothing while no star tournament is visible.
  virtual void ShareTournament() = 0;
  virtual void ShareLeaderboard(const std::string& boardId, int rank, const std::string& country) = 0;
  virtual void ShareWithScreenshot(const std::string& title, const std::string& content) = 0;
};
