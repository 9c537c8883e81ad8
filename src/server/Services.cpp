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
  // clang-format off
  static const std::vector<const Service*> all{
      &people,
      // maker/
      &accounts, &profiles, &progress, &configuration, &consent, &events, &social, &shop, &messages, &bonuses,
      &races, &contests,
      // hosted/
      &hosted::wire, &hosted::players, &hosted::messages, &hosted::boards, &hosted::tournaments,
      &hosted::clans, &hosted::chat, &hosted::neighbourhood};
  // clang-format on
  return all;
}

}  // namespace server
