// Somebody who has never seen the game, and plays it by taps only. Where there is no display the game shows
// itself this way; tests walk its whole road so.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "board/autoplay/LevelPlayer.h"

class Driver;

// Taps what the screen offers, like somebody who wants to get on: takes gifts, does what lessons ask,
// declines offers, gives a level up when its moves are gone, and on the map goes for the newest level or the
// door.
class Newcomer {
 public:
  explicit Newcomer(Driver& play) : play(play) {}

  // False: it has not come to that within so many seconds of the game.
  bool PlaysUntil(const std::function<bool()>& there, double seconds);
  // A button that a finger would reach.
  bool Sees(std::string_view name) const;

 private:
  bool TapButton();
  bool TapButtonOf(std::string_view sign);
  bool FollowTheHand();
  bool LeaveWindow();
  bool GoOnAlongTheMap();
  bool Reaches(const Ref<SceneObject>& button) const;
  bool Throw();

  Driver& play;
  LevelPlayer player;
  double idle = 0;  // seconds since his last tap
};

// The first levels, from the launch on. Saves pictures of the way into the folder and gives their names.
std::vector<std::string> PlayByItself(Driver& driver, const std::string& folder);
