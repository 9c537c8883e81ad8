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

  std::string ToString() const;

  std::string id, name;
  std::int64_t rank = 0;                   // from 1
  int score1 = 0, score2 = 0, score3 = 0;  // on the global board: level index, cups, stars
  int reward = 0;
  bool isSocial = false;  // a friend's
  std::string clanId, clanName, clanIcon;
  // On a board of clans: the player's clan. Said by who reads the board, and asked by all who show it: each
  // backend has an id of its own for the player, and the device's former account may stand on the board, too.
  bool isYou = false;
  bool IsClan() const { return !id.empty() && id == clanId; }
};

using LeaderboardRows = std::vector<LeaderboardRowData>;
