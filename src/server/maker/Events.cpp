// The stream of what games tell their makers. The latest few megabytes are kept, batch by batch, in the table
// `events`, for a developer to look at.
#include "server/Service.h"

namespace server {

namespace {

constexpr std::int64_t Kept = 4 << 20, RowCost = 300;  // bytes

// A batch's key is the count of all bytes up to its end: so the old ones are found without adding up.
Answer Take(Call& c) {
  if (!c.body.IsArray()) throw Refusal(400);
  const std::string batch = c.body.Write();
  const std::int64_t upTo =
      *c.db.One<std::int64_t>("select max(upTo) from events") + std::ssize(batch) + RowCost;
  if (c.db.Do("insert or ignore into events values(?, ?, ?, ?, ?)", upTo, Key(c.requestId), c.player, c.now,
              batch))
    c.db.Do("delete from events where upTo <= ?", upTo - Kept);
  return 204;
}

}  // namespace

extern const Service events{
    .name = "events",
    .tables = {"create table events(upTo integer primary key, request text unique, player int, at int, batch "
               "text)"},
    .routes = {{"POST /client-event-stream/authenticated/events", Take},
               {"POST /client-event-stream/non-authenticated/events", Take, Route::OPEN}},
    .forget = [](Call& c) { c.db.Do("delete from events where player = ?", c.player); }};

}  // namespace server
