// The kinds of challenges that the hosted backend runs, and their states. Both travel by name.
#pragma once

enum class ChallengeType { NONE, TOURNAMENT, CLAN_TASK, CLAN_TOURNAMENT, LINKED };

enum class ChallengeState {
  NONE = -1,
  ISSUED,  // waits to be started
  EXPIRED,
  ACCEPTED,
  DECLINED,
  COMPLETE,
  WITHDRAWN,
  RUNNING,
  WAITING,
  RECIEVED,  // the backend's spelling
};
