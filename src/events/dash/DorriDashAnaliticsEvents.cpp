#include "events/dash/DorriDashAnaliticsEvents.h"

#include "analytics/DeltaDNAManager.h"
#include "events/PlokDashTournamentEvent.h"

void DorriDashAnaliticsEvents::JoinNewTournament(const PlokDashTournamentEvent& board) {
  const std::string entry = board.EntryKey();
  if (ended == entry || std::exchange(started, entry) == entry) return;
  DeltaDNAManager::PlokieDashTournamentEvent(board.id, board.user.userId, "START");
}

void DorriDashAnaliticsEvents::NewEventData(const PlokDashTournamentEvent& board) {
  const PrizeStatus prize = board.user.GetPrizeStatus();
  if (prize != PrizeStatus::CLAIMED && prize != PrizeStatus::UNCLAIMED) return;
  if (std::exchange(ended, board.EntryKey()) == board.EntryKey()) return;
  DeltaDNAManager::PlokieDashTournamentEvent(board.id, board.user.userId, "END");
}
