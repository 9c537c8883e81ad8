// The race's client: knows from the settings whether there are races and which one is on, and sends the
// steps.
#pragma once

#include "data/PlokConfigurations.h"
#include "events/dash/client/Tournament.h"

class PlokDashTournament final : public Tournament<PlokDashTournamentEvent, DashEventData> {
 public:
  bool IsActiveAndValid() const override;
  const DashEventData* GetEvent(const std::string& id) const override;

  const DashEventData* CurrrentEventData() const;  // the first that has time left
  std::string ActiveTournamentID() const;          // empty: none
  const PlokDashTournamentEvent* CurrentLeaderBoard();

  IPromise<PlokDashTournamentEvent> SendScore(const std::string& id, const ScoreInfo& score);
  IPromise<std::vector<std::string>> UpdateEventConfiguration();

 private:
  template <class Test>
  const DashEventData* First(Test test) const;

  mutable PlokConfigurations _configurations;
};
