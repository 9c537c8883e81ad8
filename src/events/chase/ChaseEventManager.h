// The rules of the chase: whether one is on for this player, on which levels its medals lie, and when one is
// won. It has no screen; the window, the button and the icons of the map listen to its three announcements.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "data/PlokConfigurations.h"
#include "data/PlokPlayerProgress.h"
#include "economy/IRewardController.h"
#include "framework/ServiceLocator.h"

struct ChaseMedal {
  ChasePrizeType type;
  int level;  // the number of the level that wins it
  bool won;
  std::vector<ChaseConfig::Prize> prizes;
};

// The end of a chase, as it is announced. One that is made without a time is long over.
struct ChaseEnd {
  std::int64_t utcMilliseconds = 0;

  bool HasCome() const;
  std::string Countdown() const;
};

class ChaseEventManager final : public Tracked {
 public:
  void CreateEvent();  // from now on it follows the settings
  void UpdateChaseEvent();
  bool EventStarted() const { return eventStarted; }
  std::vector<ChaseMedal> Medals();  // those laid out for the current chase, bronze first

  Event<ChaseEnd, bool> ActivatePopUp;  // true: the window is to open
  Event<const std::vector<ChaseMedal>&, ChaseEnd> PlacePrizes;
  Event<ChasePrizeType> GivePrize;

 private:
  std::optional<ChaseEventData> CurrrentEventData();
  ChaseEventStoredData& ProgressOf(const ChaseEventData& event);
  void ChoosePlacement(const ChaseEventData& event, int levelsRemaining);
  void CheckForPrize(const ChaseEventData& event);

  PlokConfigurations _configurations;
  PlokPlayerProgress _useProgress;
  LazySLV<IRewardController> rewardController;
  std::optional<Placement> storedPlacement;  // chosen last in this run
  bool eventStarted = false;
  bool enablePopUp = true;  // the window opens by itself once a run
};
