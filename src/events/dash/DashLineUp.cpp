#include "events/dash/DashLineUp.h"

#include <algorithm>

#include "events/dash/screens/DashEventAvatars.h"

const CharacterAvatarData& DashLineUp::Racer::Avatar(const DashEventAvatars& avatars) const {
  return isUser ? avatars.PlayerAvatar() : avatars.GetNPCAvatars(npcAvatar);
}

void DashLineUp::Follow(const PlokDashTournamentEvent& board) {
  const std::string bucket = board.EntryKey();
  if (std::exchange(lastBucketID, bucket) != bucket) lanes.assign(LeastLanes, std::nullopt);

  auto unseated = board.GetSortedLeaderBoard();
  for (auto& lane : lanes) {
    if (!lane) continue;
    const auto entry = std::ranges::find(unseated, lane->entry.userId, &UserScore::userId);
    if (entry == unseated.end()) {
      lane.reset();
      continue;
    }
    lane->entry = *entry;
    unseated.erase(entry);
  }
  for (const UserScore& entry : unseated) Seat(entry, entry.userId == board.user.userId);
}

void DashLineUp::Seat(const UserScore& entry, bool isUser) {
  Racer racer{.entry = entry, .isUser = isUser, .number = ++racersSeated};
  const auto looksAlike = [&](auto& lane) { return lane && lane->npcAvatar == racer.npcAvatar; };
  if (!isUser) {
    racer.npcAvatar = 0;
    while (std::ranges::any_of(lanes, looksAlike)) racer.npcAvatar++;
  }
  const auto free = std::ranges::find_if(lanes, [](auto& lane) { return !lane; });
  if (free == lanes.end())
    lanes.push_back(racer);
  else
    *free = racer;
}
