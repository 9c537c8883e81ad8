// What became of a move: groups blasted in one match pass (a cascade sends several), or once (false, 0) when a thrown
// brick landed and matched nothing.
#pragma once

#include "framework/MessageHub.h"

class MatchMadeMessage final : public MessageBase {
 public:
  MatchMadeMessage(Ref<Tracked> sender, bool match, int matchesMade)
      : MessageBase(sender), Match(match), MatchesMade(matchesMade) {}
  const bool Match;
  const int MatchesMade;
};
