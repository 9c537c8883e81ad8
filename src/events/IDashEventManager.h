// The race against other players, as the board, the level's windows and the map see it.
#pragma once

struct DashEventData;
struct PlokDashTournamentEvent;

class IDashEventManager {
 public:
  virtual ~IDashEventManager() = default;
  virtual void RestoreSavedTournament() = 0;  // once, at the start: joins the stored race again

  virtual bool PlayingInTournament() const = 0;  // the level belongs to a race
  virtual void LevelWon() {}                     // where it does: counts the step, before the celebration
  virtual void LevelCompleted() {}               // and after it, goes to the map
  virtual void QuitLevel() {}                    // it was lost or left; the caller goes to the map

  virtual bool AValidTournamentEventExist() const = 0;  // one is offered or under way
  virtual bool DashBlocked() const = 0;                 // the server has failed; until its next answer
  // Each null where there is none, and good until the next frame.
  virtual const DashEventData* CurrrentEventData() const = 0;               // the race that is offered now
  virtual const DashEventData* CurrentTournamentConfiguration() const = 0;  // the race that was joined
  virtual const PlokDashTournamentEvent* CurrentLeaderBoard() const = 0;    // and its board
};
