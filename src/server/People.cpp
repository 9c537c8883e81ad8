#include "server/People.h"

#include <fmt/format.h>
#include <sys/random.h>

#include "server/Neighbours.h"

namespace server {

// Neighbours lie below 1,000,000, counted ids from there on, players far above, yet exact as a double.
constexpr Id FirstPlayer = 100'000'000'000'000, PlayerIds = 900'000'000'000'000;

Id NewId(Call& c) { return *c.db.One<Id>("update ids set last = last + 1 returning last"); }

Id NewPlayer(Call& c, std::string_view seed) {
  // Whoever finds a seed with another player's number gets the next free one.
  Id id = FirstPlayer + Id(Dice(seed) % PlayerIds);
  while (!c.db.Do("insert or ignore into players(id) values(?)", id)) id++;
  return id;
}

Id PlayerOfDevice(Call& c, std::string_view key) {
  if (auto known = c.db.One<Id>("select player from devices where key = ?", key)) return *known;
  const Id id = NewPlayer(c, key);
  c.db.Do("insert into devices values(?, ?)", key, id);
  return id;
}

std::string NewToken() {
  std::uint64_t bits[2];
  if (getrandom(bits, sizeof(bits), 0) != sizeof(bits)) throw std::runtime_error("no random numbers");
  return fmt::format("{:016x}{:016x}", bits[0], bits[1]);
}

std::string OpenSession(Call& c, Id player, Moment lasting) {
  std::string token = NewToken();
  c.db.Do("delete from sessions where ends <= ?", c.now);
  c.db.Do("insert into sessions(token, player, ends) values(?, ?, ?)", token, player, c.now + lasting);
  return token;
}

std::optional<Id> PlayerOfSession(Call& c, std::string_view token) {
  return c.db.One<Id>("select player from sessions where token = ? and ends > ?", token, c.now);
}

Person PersonOf(Call& c, Id id) {
  if (auto neighbour = NeighbourOf(id)) return {neighbour->name, neighbour->country};
  auto row = c.db.Row<std::string, std::string>("select name, country from players where id = ?", id);
  return row ? std::make_from_tuple<Person>(std::move(*row)) : Person{};
}

extern const Service people{
    "people",
    {"create table ids(last int); insert into ids values(1000000)",
     "create table players(id integer primary key, name text default '', country text default '')",
     "create table devices(key text primary key, player int) without rowid",
     "create table sessions(token text primary key, player int, ends int) without rowid;"
     "create index sessions_by_end on sessions(ends)"}};

}  // namespace server
