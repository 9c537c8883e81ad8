// What the popup UIJoinClan is opened with.
#pragma once

#include <string>

#include "shell/PopupName.h"

struct JoinClanOpening {
  std::string clanId;
  PopupName returnTo = PopupName::NONE;  // opens again when the clan's page is closed
};
