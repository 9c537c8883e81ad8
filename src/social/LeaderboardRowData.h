// One row of any leaderboard: of players, friends, clans or a tournament.
#pragma once

#include <cstdint>
#include <string>

struct LeaderboardRowData {
  std::string id, name;
  std::int64_t rank = 0;                   // from 1
  int score1 = 0, score2 = 0, score3 = 0;  // on the global board: level, cups, stars
  int reward = 0;                          // for this place, where a board has rewards
  bool isSocial = false;                   // a friend's
  std::string clanId, clanName, clanIcon;
  bool isYou = false;
};
