// What the match streak's rules and its bar tell each other on the "Game" hub.
#pragma once

#include "board/BoardTypes.h"
#include "framework/MessageHub.h"

// Controller to bar: so many groups were matched.
struct IncrementStreakMessage final : MessageBase {
  IncrementStreakMessage(Ref<Tracked> sender, int matchesMade) : MessageBase(sender), MatchesMade(matchesMade) {}
  const int MatchesMade;
};
// A move without a match.
struct ResetStreakMessage final : MessageBase {
  using MessageBase::MessageBase;
};
// The most matches that a bonus of this level needs: the bar makes as many cells. Comes before the first bonus.
struct SetMaxStreakLengthMessage final : MessageBase {
  SetMaxStreakLengthMessage(Ref<Tracked> sender, int length) : MessageBase(sender), Length(length) {}
  const int Length;
};
// The bonus to play for.
struct SetStreakBarMessage final : MessageBase {
  SetStreakBarMessage(Ref<Tracked> sender, MatchStreakBonusTypes bonusType, int matchesNeeded)
      : MessageBase(sender), BonusType(bonusType), MatchesNeeded(matchesNeeded) {}
  const MatchStreakBonusTypes BonusType;
  const int MatchesNeeded;
};
struct ShowStreakBarMessage final : MessageBase {
  ShowStreakBarMessage(Ref<Tracked> sender, bool show) : MessageBase(sender), Show(show) {}
  const bool Show;
};

// Bar to controller: the bonus is earned, its animation runs.
struct StreakCompletedMessage final : MessageBase {
  using MessageBase::MessageBase;
};
// Bar to the animations: the last cell is full.
struct PlayStreakBarAnimationMessage final : MessageBase {
  PlayStreakBarAnimationMessage(Ref<Tracked> sender, MatchStreakBonusTypes bonusType)
      : MessageBase(sender), BonusType(bonusType) {}
  const MatchStreakBonusTypes BonusType;
};
