// One row of any ranked list: players, clans, members, friends. Whoever makes a list owns its rows; the
// helpers for lists of them are in hosted/GameSparksExtensionMethods.h.
#pragma once

#include <concepts>
#include <cstdint>
#include <string>
#include <vector>

// A record of the backend that can be found by a text.
template <class T>
concept IUniqueId = std::same_as<decltype(T::id), std::string>;

struct LeaderboardRowData {
  LeaderboardRowData() = default;
  // The player's own row shows the world level, whatever `score1` says.
  LeaderboardRowData(std::string name, int score1, int score2, std::string id, std::int64_t rank,
                     bool isSocial, bool isYou, int reward);

  bool IsYou() const;  // marked so, or with the id that the player has at the hosted backend
  std::string ToString() const;

  std::string id, name;
  std::int64_t rank = 0;                   // from 1
  int score1 = 0, score2 = 0, score3 = 0;  // on the global board: level index, cups, stars
  int reward = 0;
  bool isSocial = false;  // a friend's
  std::string clanId, clanName, clanIcon;
  bool isYou = false;  // on a board of clans: the player's clan
};

using LeaderboardRows = std::vector<LeaderboardRowData>;
