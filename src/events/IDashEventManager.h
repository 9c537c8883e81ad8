// The race against other players.
#pragma once

class IDashEventManager {
 public:
  virtual ~IDashEventManager() = default;
  virtual bool PlayingInTournament() const = 0;  // a level of a race that is running
  virtual void RestoreSavedTournament() = 0;     // at the start: joins the stored race again
};
