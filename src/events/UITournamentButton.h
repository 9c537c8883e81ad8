// The map's button to the star tournament. It only shows: the map's interface finds it among its children and
// tells it once a second whether it is there, and with which rank and time.
#pragma once

#include <string_view>

#include "engine/Scene.h"

class UITournamentButton : public Component {
 public:
  static inline Once<UITournamentButton> Instance;

  virtual void Open(bool clickSound) = 0;  // reports back to the popup queue when there is nothing to open

  virtual bool IsOpen() const = 0;
  virtual void SetOpen(bool state) = 0;  // pops in or out when the state differs
  virtual void PopOut(float delay) = 0;
  virtual void SetRank(int rank) = 0;
  virtual void ProgramRankChange() = 0;  // a star is on its way: the rank waits for it
  virtual void SetTimer(std::string_view text) = 0;
  virtual void SetTimerTag(std::string_view key) = 0;
  virtual void SetRewardReady(bool active) = 0;
  virtual bool GetRewardReadyActive() const = 0;
};
