// The contests of content/Server/Contests.json: a run of each league of the star tournament, round after
// round, and two endless ones, of the world and of the player's country. No client posts a score: it is how
// far the saved map has come. A league's board is the group that the player came into, filled up with
// neighbours.
#include "framework/StableSort.h"
#include "server/Neighbours.h"
#include "server/People.h"
#include "server/maker/Bonuses.h"
#include "server/maker/Goods.h"
#include "server/maker/Progress.h"
#include "server/maker/Schedule.h"

namespace server {

namespace {

constexpr std::string_view World = "GLOBAL", Country = "GLOBAL_COUNTRY";
constexpr int LongestPage = 200;

struct Place {
  Id id;
  std::int64_t score;
  int coins = 0;  // that it earns
};

std::int64_t Score(int level, int cups) { return std::int64_t(level) << 32 | std::min(cups, 0xffff); }

// With equal scores players stay ahead of neighbours, and in the order in which they came to them.
void Rank(std::vector<Place>& places) { StableSort(places, std::greater(), &Place::score); }

// ---- Leagues

const JsonValue& League(Call& c, std::string_view tag) { return c.rules["Contests"]["leagues"][tag]; }
Round CurrentRound(Call& c) { return Schedule(c.rules["Contests"]["calendar"]).At(c.now); }
std::string RunId(std::string_view tag, const Round& round) {
  return std::string(tag) + "-" + std::to_string(round.start / Second);
}

struct Group {
  Id id;
  std::string run, tag;
  Moment began, end;
  int level, cups;     // of its first player, when he came
  std::string result;  // the places, once it has ended
};

Group GroupWithId(Call& c, Id id) {
  return std::make_from_tuple<Group>(
      *c.db.Row<Id, std::string, std::string, Moment, Moment, int, int, std::string>(
          "select id, run, tag, began, ends, level, cups, result from contest_groups where id = ?", id));
}

std::optional<Id> OwnGroup(Call& c, std::string_view run) {
  return c.db.One<Id>("select grouping from contestants where player = ? and run = ?", c.player, run);
}

// Neighbours start around the group's first player, and a share of their wins takes them further. At the
// road's end that brings cups, as it does for players.
std::int64_t ScoreOf(Call& c, const Neighbour& neighbour, const Group& group) {
  const int last = std::max(c.rules.Levels() - 1, group.level);
  const int start = group.level + (group.level == last ? group.cups : 0) - 4 +
                    int(Dice(neighbour.seed, std::uint64_t(group.began)) % 7);
  const int wins = neighbour.Wins(group.began, std::min(c.now, group.end));
  const int way = std::max(start + wins * League(c, group.tag)["percentOfWins"].Int() / 100, 0);
  return Score(std::min(way, last), std::max(way - last, 0));
}

std::vector<Place> PlacesIn(Call& c, const Group& group) {
  std::vector<Place> places;
  if (!group.result.empty()) {
    const JsonValue result = JsonValue::Parse(group.result);
    for (auto& row : result.Items()) places.push_back({row[0].Long(), row[1].Long(), row[2].Int()});
    return places;
  }
  for (auto& [id, level, cups] :
       c.db.All<Id, int, int>("select player, level, cups from contestants left join standings using(player) "
                              "where grouping = ? order by at",
                              group.id))
    places.push_back({id, Score(level, cups)});
  const auto free = std::max<std::ptrdiff_t>(c.rules["Contests"]["places"].Int() - std::ssize(places), 0);
  for (auto neighbour : SomeNeighbours(Dice(group.run) + std::uint64_t(group.id), std::size_t(free)))
    places.push_back({neighbour->id, ScoreOf(c, *neighbour, group)});
  Rank(places);
  const JsonValue& coins = League(c, group.tag)["coins"];
  for (std::size_t i = 0; i < places.size(); i++) places[i].coins = coins[i].Int();
  return places;
}

// This comes before every request, so nothing that was saved after the end counts.
void Settle(Call& c) {
  for (auto& [id] : c.db.All<Id>("select id from contest_groups where result is null and ends <= ?", c.now)) {
    const Group group = GroupWithId(c, id);
    JsonValue result = JsonValue::Array();
    for (auto& place : PlacesIn(c, group)) {
      result.Add(JsonValue::Array({place.id, place.score, place.coins}));
      if (place.coins && !NeighbourOf(place.id))
        GiveBonus(c, place.id, TournamentPrize, place.coins, JsonValue::Object({{"runId", group.run}}));
    }
    c.db.Do("update contest_groups set result = ? where id = ?", result.Write(), id);
  }
}

void LeaveRunningLeagues(Call& c) {
  c.db.Do(
      "delete from contestants where player = ? and "
      "(select result is null from contest_groups where id = grouping)",
      c.player);
}

// A player is in one league at a time, so he earns one prize a round.
void JoinLeague(Call& c, const std::string& run) {
  const Round round = CurrentRound(c);
  const std::string tag = run.substr(0, run.rfind('-'));
  if (!League(c, tag).IsObject() || run != RunId(tag, round) || !round.Runs(c.now)) throw Refusal(404);
  LeaveRunningLeagues(c);
  auto group = c.db.One<Id>(
      "select id from contest_groups where id = (select max(id) from contest_groups where run = ?) and "
      "(select count(*) from contestants where grouping = id) < ?",
      run, c.rules["Contests"]["places"].Int());
  if (!group) {
    const Standing first = StandingOf(c, c.player);
    group = NewId(c);
    c.db.Do("insert into contest_groups values(?, ?, ?, ?, ?, ?, ?, null)", *group, run, tag, c.now,
            round.end, first.level, first.cups);
  }
  c.db.Do("insert into contestants values(?, ?, ?)", c.player, run, *group);
}

// ---- Boards of both kinds

// What the calling player sees of a run. Of an endless one only so many places are read as are asked for.
class Board {
 public:
  Board(Call& c, const std::string& run) : c(c), endless(run == World || run == Country) {
    if (!endless) {
      if (auto group = OwnGroup(c, run)) known = PlacesIn(c, GroupWithId(c, *group));
      return;
    }
    if (run == Country) country = PersonOf(c, c.player).country;
    const int levels = c.rules.Levels();
    for (auto& n : Neighbours())
      if (country.empty() || n.country == country)
        known.push_back({n.id, Score(n.Level(c.now, levels), n.Cups(c.now, levels))});
  }

  bool Exists() const { return endless || !known.empty(); }

  int Total() const {
    if (!endless) return int(known.size());
    return int(known.size()) +
           *(country.empty()
                 ? c.db.One<int>("select count(*) from standings")
                 : c.db.One<int>(
                       "select count(*) from standings join players on id = player where country = ?",
                       country));
  }

  std::vector<Place> First(int count) const {
    std::vector<Place> places;
    if (endless)
      for (auto& [id, level, cups] :
           c.db.All<Id, int, int>("select player, level, cups from standings where ?1 = '' or ?1 = "
                                  "(select country from players where id = player) order by level desc, cups "
                                  "desc, at, player limit ?2",
                                  country, count))
        places.push_back({id, Score(level, cups)});
    places.insert(places.end(), known.begin(), known.end());
    Rank(places);
    places.resize(std::min(places.size(), std::size_t(count)));
    return places;
  }

  struct Own {
    int rank;
    std::int64_t score;
  };
  std::optional<Own> OwnPlace() const {
    if (!endless) {
      const auto own = std::ranges::find(known, c.player, &Place::id);
      return own == known.end() ? std::nullopt : std::optional(Own{int(own - known.begin()) + 1, own->score});
    }
    const auto row =
        c.db.Row<int, int, Moment>("select level, cups, at from standings where player = ?", c.player);
    if (!row) return std::nullopt;
    const auto [level, cups, at] = *row;
    const std::int64_t score = Score(level, cups);
    const int players = *c.db.One<int>(
        "select count(*) from standings where level >= ?1 "
        "and (-level, -cups, at, player) < (-?1, -?2, ?3, ?4) "
        "and (?5 = '' or ?5 = (select country from players where id = player))",
        level, cups, at, c.player, country);
    return Own{players + int(std::ranges::count_if(known, [&](auto& n) { return n.score > score; })) + 1,
               score};
  }

 private:
  Call& c;
  bool endless;
  std::string country;       // empty: all of them
  std::vector<Place> known;  // of a league all places, in their order; else the neighbours
};

Board AskedBoard(Call& c) {
  Board board(c, c.query["run"].Text());
  if (!board.Exists()) throw Refusal(404);
  return board;
}

JsonValue Rows(Call& c, const Board& board, int offset, int count, bool withRewards) {
  const auto places = board.First(offset + std::clamp(count, 0, LongestPage));
  JsonValue rows = JsonValue::Array();
  for (std::size_t i = std::size_t(offset); i < places.size(); i++) {
    const Place& place = places[i];
    std::string name = PersonOf(c, place.id).name;
    if (name.empty()) name = "Player " + std::to_string(place.id % 9000 + 1000);
    JsonValue& row = rows.Add(JsonValue::Object(
        {{"userId", std::to_string(place.id)}, {"name", name}, {"score", place.score}, {"rank", i + 1}}));
    if (withRewards && place.coins)
      row.Edit("rewards").Set("skuList", Skus(JsonValue::Object({{"coins", place.coins}})));
  }
  JsonValue page = JsonValue::Object({{"runId", c.query["run"]}, {"totalPlayersCount", board.Total()}});
  page.Set("players", std::move(rows));
  return page;
}

int Count(const JsonValue& number, int fallback) { return std::clamp(number.Int(fallback), 0, 1'000'000); }

// ---- Endpoints

Answer Players(Call& c) {
  return Rows(c, AskedBoard(c), Count(c.query["offset"], 0), Count(c.query["limit"], LongestPage), false);
}

// The whole board: the client counts its rows to know who is relegated.
Answer PlayersWithRewards(Call& c) { return Rows(c, AskedBoard(c), 0, LongestPage, true); }

Answer Window(Call& c) {
  const Board board = AskedBoard(c);
  const auto own = board.OwnPlace();
  if (!own) throw Refusal(404);
  const int above = std::min({Count(c.query["above"], 0), own->rank - 1, LongestPage / 2});
  return Rows(c, board, own->rank - 1 - above, above + 1 + Count(c.query["below"], 0), false);
}

JsonValue Run(Call& c, const std::string& id, const std::string& tag, const Round& round) {
  const auto own = Board(c, id).OwnPlace();
  const JsonValue user = JsonValue::Object({{"rank", own ? own->rank : 0},
                                            {"score", own ? own->score : 0},
                                            {"runId", id},
                                            {"inBoard", own.has_value()}});
  return JsonValue::Object({{"runId", id},
                            {"name", tag},
                            {"tags", JsonValue::Array({tag})},
                            {"timeToStartMs", 0},
                            {"timeToFinishMs", round.end - c.now},
                            {"timeLeftToJoinRunMs", round.end - c.now},
                            {"timeLeftToEnterBoardMs", round.end - c.now},
                            {"durationMs", round.end - round.start},
                            {"joined", own.has_value()},
                            {"inBoard", own.has_value()},
                            {"user", user}});
}

Answer ActiveRuns(Call& c) {
  const auto tags = Listed(c.query["tags"]);
  const Round round = CurrentRound(c);
  JsonValue runs = JsonValue::Array();
  for (auto& tag : std::set(tags.begin(), tags.end())) {
    if (tag == World || tag == Country) runs.Add(Run(c, tag, tag, {0, c.now, c.now + 365 * Day}));
    if (League(c, tag).IsObject() && round.Runs(c.now)) runs.Add(Run(c, RunId(tag, round), tag, round));
  }
  return JsonValue::Object({{"contestRuns", std::move(runs)}});
}

// Everybody who has saved a map is in the endless runs already.
Answer Join(Call& c) {
  const std::string run = c.query["run"].Text();
  if (run == World || run == Country)
    c.db.Do("insert or ignore into standings values(?, 0, 0, ?)", c.player, c.now);
  else if (!OwnGroup(c, run))
    JoinLeague(c, run);
  return 204;
}

}  // namespace

extern const Service contests{
    .name = "contests",
    .tables = {"create table contest_groups(id integer primary key, run text, tag text, began int, ends int,"
               " level int, cups int, result text);"
               "create index contest_groups_by_run on contest_groups(run);"
               "create index contest_groups_running on contest_groups(ends) where result is null",
               "create table contestants(player int, run text, grouping int, primary key(player, run));"
               "create index contestants_by_group on contestants(grouping)",
               "create index standings_by_rank on standings(level desc, cups desc, at)"},
    .routes = {{"GET /contests-api/public/v1/runs/active", ActiveRuns},
               {"POST /contests-api/public/v1/runs/{run}", Join},
               {"GET /contests-api/public/v1/runs/{run}/board/players", Players},
               {"GET /contests-api/public/v1/runs/{run}/board/players-with-rewards", PlayersWithRewards},
               {"GET /contests-api/public/v1/runs/{run}/board/window/players", Window}},
    .settle = Settle,
    .forget = LeaveRunningLeagues};

}  // namespace server
