// What other services ask of the maker's accounts.
#pragma once

#include "server/Service.h"

namespace server {

// The account that a person of the social network has logged in to, if any.
std::optional<Id> AccountOfSocialPerson(Call& c, Id person);

}  // namespace server
