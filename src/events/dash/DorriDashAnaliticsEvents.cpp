#include "events/dash/DorriDashAnaliticsEvents.h"

#include "analytics/DeltaDNAManager.h"
#include "events/PlokDashTournamentEvent.h"

void DorriDashAnaliticsEvents::JoinNewTournament(const PlokDashTournamentEvent& board) {
  if (ended == board.id || std::exchange(started, board.id) == board.id) return;
  DeltaDNAManager::PlokieDashTournamentEvent(board.id, board.user.userId, "START");
}

void DorriDashAnaliticsEvents::NewEventData(const PlokDashTournamentEvent& board) {
  const PrizeStatus prize = board.user.GetPrizeStatus();
  if (prize != PrizeStatus::CLAIMED && prize != PrizeStatus::UNCLAIMED) return;
  if (std::exchange(ended, board.id) == board.id) return;
  DeltaDNAManager::PlokieDashTournamentEvent(board.id, board.user.userId, "END");
}
