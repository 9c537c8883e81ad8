#include "events/PlokDashTournamentEvent.h"

#include <algorithm>
#include <limits>

#include "data/state/SocialState.h"
#include "engine/Enum.h"
#include "framework/GeneralFunctions.h"
#include "fx/Texts.h"

std::string UserScore::GetUserName(bool isPlayer) const {
  if (!isPlayer) return name.value_or("...");
  return socialState.userName.empty() ? Texts::GetText("DASH_YOU") : socialState.userName;
}

PrizeStatus PlayerScore::GetPrizeStatus() const {
  return EnumFromName<PrizeStatus>(prizeStatus.value_or("")).value_or(PrizeStatus::UNKNOWN);
}

TournamentStatus PlokDashTournamentEvent::GetTournamentStatus() const {
  return EnumFromName<TournamentStatus>(status).value_or(TournamentStatus::NONE);
}

std::int64_t PlokDashTournamentEvent::GetTimeLeft() const {
  return end ? *end - TimeUtility::EpochTime() : std::numeric_limits<std::int64_t>::max();
}

std::vector<UserScore> PlokDashTournamentEvent::GetSortedLeaderBoard() const {
  auto sorted = leaderboard;
  std::ranges::sort(sorted, {}, &UserScore::userId);
  return sorted;
}

std::string PlokDashTournamentEvent::EntryKey() const {
  return id + "_" + std::to_string(bucket) + "_" + user.userId;
}
