// The invented players who fill boards, races and clans. All that they do is a function of their seed and the
// clock: nothing runs in the background, a restart changes nothing, and a test knows their score next
// Tuesday.
#pragma once

#include "server/Service.h"

namespace server {

// Numbers that look random and follow from what is given.
std::uint64_t Dice(std::uint64_t seed, std::uint64_t throwNumber = 0);
std::uint64_t Dice(std::string_view text);

struct Neighbour {
  enum Temperament { CASUAL, STEADY, KEEN };  // about 3, 8 and 18 won levels a day, replays included

  Id id = 0;
  std::string name, country;  // no two names alike, none with "_"; the country as two capitals
  Temperament temperament = CASUAL;
  std::uint64_t seed = 0;

  // They play in two sittings a day, at hours of their own.
  int Wins(Moment from, Moment to) const;  // never falls as `to` grows
  Moment LastWin(Moment now) const;        // at or before now
  bool Online(Moment now) const;

  // How far they have come on a road of so many levels. None of these ever falls.
  int Level(Moment now, int levels) const;  // index of the furthest level, from 0
  int Cups(Moment now, int levels) const;
  int Stars(Moment now, int levels) const;

  // In a race they are at their game: how long after its start a step (from 1) is done.
  Moment RaceTime(std::uint64_t race, int step) const;
};

std::span<const Neighbour> Neighbours();  // 300, by rising id
const Neighbour* NeighbourOf(Id id);      // null for anybody else
// So many different ones, always the same for one occasion; asking for fewer gives the first of them.
std::vector<const Neighbour*> SomeNeighbours(std::uint64_t occasion, std::size_t count);

}  // namespace server
