// What the popup UIJoinTournament is opened with.
#pragma once

struct JoinTournamentOpening {
  bool playSound = true;  // the click of the button that opened it
};
