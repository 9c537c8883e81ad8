#include "analytics/DeltaDNAManager.h"
#include "analytics/GatewayEvent.h"
#include "data/DataManager.h"

void DeltaDNAManager::EventSocialAction(::EventSocialAction action, const std::string& itemId,
                                        const std::string& shareName) {
  if (!GatewayEvent::Enabled()) return;
  const std::string& userId = DataManager::Instance()->player->userID;
  if (userId.empty()) return;
  GatewayEvent add("socialAction");
  add.Common()("connectedUserID", userId)("socialPlatform", "FACEBOOK")("socialAction", action);
  if (action == ::EventSocialAction::SHARE) {
    if (!itemId.empty()) add("socialItemID", itemId);
    if (!shareName.empty()) add("socialShareName", shareName);
  }
  add.Send();
}

void DeltaDNAManager::PlokieDashTournamentEvent(const std::string& raceId, const std::string& playerId,
                                                const std::string& status) {
  if (!GatewayEvent::Enabled()) return;
  GatewayEvent add("plokiDashTournament");
  add.Common()("plokiDashTournamentId", raceId)("plokiDashTournamentPlayerId", playerId);
  add("plokiDashTournamentStatus", status).Send();
}
