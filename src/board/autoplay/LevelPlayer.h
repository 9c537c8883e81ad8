// Plays a level without a screen, through the taps a player would make. Tests, the tool that checks the
// shipped levels and the benchmarks use it.
#pragma once

#include <memory>
#include <string>

#include "board/autoplay/BareBoard.h"

struct PlayedLevel {
  BareScreen::End end = BareScreen::End::NONE;
  int moves = 0;  // made
  int movesLeft = 0;
  int score = 0, stars = 0;
  int coins = 0;  // of a bonus level
  float seconds = 0;
  std::string stuck;  // why the board never came to rest, or what its grid looks like; empty: all is well
  bool Won() const { return end == BareScreen::End::WON; }
};

struct LevelPlayer {
  std::uint64_t seed = 1;
  // Throws into running cascades too, and uses boosters, undos and continues at random moments.
  bool wild = false;
  float patience = 600;  // seconds of play before it gives up

  PlayedLevel Play(std::shared_ptr<Level> level);

  int ChooseColumn(const GameControl& board);
  void Mischief(BareBoard& bare);
  Random chance = Random(1);
};
