// Who runs in which lane, and in whose looks. A racer keeps both from the first board on; a newcomer takes
// the first lane and the first looks that are free. The race's manager keeps it, for the list of starters and
// the track.
#pragma once

#include "events/PlokDashTournamentEvent.h"

class DashEventAvatars;
struct CharacterAvatarData;

class DashLineUp {
 public:
  static constexpr std::size_t LeastLanes = 7;

  struct Racer {
    UserScore entry;
    bool isUser = false;
    int npcAvatar = -1;  // the player has his own
    int number = 0;      // new whenever somebody takes a lane; never 0

    const CharacterAvatarData& Avatar(const DashEventAvatars& avatars) const;
  };

  void Follow(const PlokDashTournamentEvent& board);  // the board of another group begins afresh
  const std::vector<std::optional<Racer>>& Lanes() const { return lanes; }  // none: waits for a racer

 private:
  void Seat(const UserScore& entry, bool isUser);

  std::vector<std::optional<Racer>> lanes;
  std::string lastBucketID;
  int racersSeated = 0;
};
