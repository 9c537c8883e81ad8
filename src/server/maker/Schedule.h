// A calendar as a rule relative to the clock, so that something is always on and something always ends soon.
// In the files, in hours: {"every": 168, "from": 96, "lasts": 72} is each Friday to Sunday. Hours count from
// a Monday, 00:00 UTC; without "lasts" one round follows the other without a gap.
#pragma once

#include "server/Service.h"

namespace server {

struct Round {
  std::int64_t number;
  Moment start, end;

  bool Runs(Moment now) const { return start <= now && now < end; }
};

class Schedule {
 public:
  explicit Schedule(const JsonValue& rule);  // throws for a rule without rounds

  Round Number(std::int64_t number) const;
  Round At(Moment now) const;  // the round that runs, else the next one

 private:
  Moment every, first, lasts;
};

}  // namespace server
