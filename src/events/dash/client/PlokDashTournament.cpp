#include "events/dash/client/PlokDashTournament.h"

#include "data/records/DashEvents.h"
#include "data/records/FeatureFlags.h"

#include <algorithm>

bool PlokDashTournament::IsActiveAndValid() const {
  return _configurations.FeatureFlags()->dash && _configurations.DashEvent()->IsConsumable();
}

template <class Test>
const DashEventData* PlokDashTournament::First(Test test) const {
  if (!IsActiveAndValid()) return nullptr;
  const auto& races = _configurations.DashEvent()->events;
  const auto found = std::ranges::find_if(races, test);
  return found == races.end() ? nullptr : &*found;
}

const DashEventData* PlokDashTournament::GetEvent(const std::string& id) const {
  return First([&](const DashEventData& race) { return race.id == id; });
}

const DashEventData* PlokDashTournament::CurrrentEventData() const {
  return First([](const DashEventData& race) { return race.GetTimeLeft() > 0; });
}

std::string PlokDashTournament::ActiveTournamentID() const {
  const DashEventData* race = CurrrentEventData();
  return race ? race->id : std::string();
}

const PlokDashTournamentEvent* PlokDashTournament::CurrentLeaderBoard() {
  const std::string id = ActiveTournamentID();
  return id.empty() ? nullptr : GetCurrentLeaderBoad(id);
}

IPromise<PlokDashTournamentEvent> PlokDashTournament::SendScore(const std::string& id,
                                                                const ScoreInfo& score) {
  return SendData(id, "score", ToJson(score));
}

IPromise<std::vector<std::string>> PlokDashTournament::UpdateEventConfiguration() {
  return _configurations.Update({PlokConfigurationKeys::DashEvent});
}
