// The race against other players.
#pragma once

struct DashEventData;
struct PlokDashTournamentEvent;

class IDashEventManager {
 public:
  virtual ~IDashEventManager() = default;
  virtual bool PlayingInTournament() const = 0;  // a level of a race that is running
  virtual void RestoreSavedTournament() = 0;     // at the start: joins the stored race again
  virtual void QuitLevel() {}                    // such a level was lost or left; only asked while one is played

  virtual bool AValidTournamentEventExist() const = 0;  // one is offered or under way
  virtual bool DashBlocked() const = 0;                 // the server has failed; until its next answer
  // Each null where there is none, and good until the next frame.
  virtual const DashEventData* CurrrentEventData() const = 0;               // the race that is offered now
  virtual const DashEventData* CurrentTournamentConfiguration() const = 0;  // the race that was joined
  virtual const PlokDashTournamentEvent* CurrentLeaderBoard() const = 0;    // and its board
};
