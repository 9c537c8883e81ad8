// What a level takes before it is played on: the life, or the energy, when it begins, and each booster that is
// spent. Until the next brick is thrown it is only at stake: it comes back when the player leaves, or at the
// next start when the game was closed.
#pragma once

#include <string>

enum class BoosterType;

struct LevelStake {
  static void Take(int cost);
  static void Add(BoosterType booster);       // it has been paid for
  static void Forfeit();                      // the level is being played
  static void GiveBack(bool andLife = true);  // what was really taken and is still at stake
  // The next player is new here, and goes on with what the former one has, so with this too.
  static void GoOn(const std::string& former, const std::string& next);
};
