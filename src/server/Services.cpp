// Every service of the server, in the order in which their tables are made and their ends are settled.
// What the game tells each of them, and from where, stands in backend/WhatIsSent.md.
#include "server/Service.h"

namespace server {

// The maker's backend.
extern const Service people, accounts, profiles, progress, configuration, consent, events, social;
extern const Service shop, messages, bonuses, races, contests;

// The hosted backend.
namespace hosted {
extern const Service wire, players, messages, boards, tournaments, clans, chat, neighbourhood;
}

const std::vector<const Service*>& AllServices() {
  static const std::vector<const Service*> all{
      // The maker's backend.
      &people, &accounts, &profiles, &progress, &configuration, &consent,  &events,
      &social, &shop,     &messages, &bonuses,  &races,         &contests,

      // The hosted backend.
      &hosted::wire, &hosted::players, &hosted::messages, &hosted::boards, &hosted::tournaments, &hosted::clans,
      &hosted::chat, &hosted::neighbourhood,
  };
  return all;
}

}  // namespace server
