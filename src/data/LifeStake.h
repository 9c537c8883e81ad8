// The life, or the energy, that a level takes when it begins. Until the first brick is thrown it is only at
// stake: it comes back when the player leaves, or at the next start when the game was closed.
#pragma once

struct LifeStake {
  static void Take(int cost);
  static void Forfeit();   // the level is being played
  static void GiveBack();  // what was really taken and is still at stake
};
