// The chests of monuments that their last star has filled, until the player empties them. Whatever ends the
// game before his tap, they are full on the next map. Monuments are numbered from 0 along the map.
#pragma once

#include <string>
#include <vector>

struct FullChests {
  static constexpr int Coins = 10;

  static void Fill(int monument);
  static std::vector<int> All();
  static bool IsFull(int monument);
  static bool Empty(int monument);  // pays, and the coins are still to fly; false: it wasn't full
  // With the player. One who is new here goes on with the former one's progress, and so with his chests.
  static void Exchange(const std::string& former, const std::string& next, bool goesOn);
};
