// The platform's dialog for telling friends about the game.
#pragma once

class INativeShare {
 public:
  virtual ~INativeShare() = default;
  virtual void InviteFriends() = 0;
};
