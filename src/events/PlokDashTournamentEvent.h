// The board of a race, as the server sends it for the player's group of racers.
#pragma once

#include <string>

#include "engine/Enum.h"

enum class TournamentStatus { NONE, PENDING, RUNNING, FINISHED };

struct UserScore {
  int position = 0;  // 1 is first
};

struct PlayerScore : UserScore {};

struct PlokDashTournamentEvent {
  std::string status;  // the name of a TournamentStatus
  PlayerScore user;

  TournamentStatus GetTournamentStatus() const {
    return EnumFromName<TournamentStatus>(status).value_or(TournamentStatus::NONE);
  }
};
