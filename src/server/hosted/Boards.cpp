// The boards of all players, of a country and of all clans, and the reading of a challenge's board.
#include "server/hosted/Boards.h"

#include "framework/StableSort.h"
#include "server/Neighbours.h"
#include "server/hosted/Clans.h"
#include "server/hosted/Tournaments.h"

namespace server::hosted {

namespace {

// Upper bound passed for each requested row count. AroundMe takes entryCount on both sides of the
// player, so its middle part can span 2 * 200 + 1 = 401 places.
constexpr int MostRows = 200;

// Of all countries when none is given.
Board PlayersOf(Call& c, const std::string& country) {
  Board board;
  // The one condition covers both cases, a given country and none, just as the test on country
  // does for the neighbours below. The rows carry clan 0, which makes Told look up each player's
  // clan when the board is read.
  for (auto& [player, level, cups, stars] : c.db.All<Id, int, int, int>(
           "select player, score1, score2, score3 from hosted_scores where ?1 in ('', country)", country))
    board.push_back({player, 0, {level, cups, stars}});
  // Neighbours get their scores worked out from the current time, not from hosted_scores, so they
  // have to be merged in before ranking.
  const int levels = c.rules.Levels();
  for (const Neighbour& n : Neighbours())
    if (country.empty() || n.country == country)
      board.push_back({n.id, 0, {n.Level(c.now, levels), n.Cups(c.now, levels), n.Stars(c.now, levels)}});
  Rank(board);
  return board;
}

Board AllClans(Call& c) {
  Board board;
  // The clan's id goes into both fields: a nonzero clan is what tells Told and AroundMe that the
  // row stands for a clan and not for a player. Only the first score is filled; the other two stay
  // 0.
  for (auto& [clan] : c.db.All<Id>("select id from hosted_clans"))
    board.push_back({clan, clan, {ScoreOfClan(c, clan)}});
  Rank(board);
  return board;
}

// "GLOBAL.partition2.CLEAN", "COUNTRY.partition.ES.partition2.CLEAN", "CLAN", or a challenge's id.
Board Named(Call& c) {
  // A challenge's id takes precedence, and the short code is then not looked at.
  if (c.body.Has("challengeInstanceId")) return BoardOfChallenge(c, c.body["challengeInstanceId"].Long());
  constexpr std::string_view Country = "COUNTRY.partition.", Standing = ".partition2.";
  const std::string code = c.body["leaderboardShortCode"].Text();
  // For "COUNTRY.partition.ES.partition2.CLEAN" this leaves "COUNTRY.partition.ES", and cutting
  // the 18 characters of Country from it gives "ES". A code without the second partition, such as
  // "CLAN", is kept whole because find returns npos.
  const std::string name = code.substr(0, code.find(Standing));
  if (name == "CLAN") return AllClans(c);
  // The name has to be longer than the prefix. An empty country would otherwise reach PlayersOf,
  // which takes it to mean all countries.
  const bool ofCountry = name.starts_with(Country) && name.size() > Country.size();
  if (name != "GLOBAL" && !ofCountry) throw Failure("leaderboardShortCode");
  if (!code.ends_with(".partition2.CLEAN")) return {};  // nobody here is ever in quarantine
  return PlayersOf(c, ofCountry ? name.substr(Country.size()) : "");
}

JsonValue AroundMe(Call& c) {
  const auto around = Number(c, "entryCount", 0, MostRows), first = Number(c, "includeFirst", 0, MostRows),
             last = Number(c, "includeLast", 0, MostRows);
  const Board board = Named(c);
  const Id clan = ClanOf(c, c.player);
  // A caller without a clan has clan 0, which equals no clan row's id, so on a board of clans the
  // search ends in NO_ENTRY. An empty board ends there too.
  const auto mine = std::ranges::find_if(
      board, [&](auto& row) { return row.clan ? row.clan == clan : row.who == c.player; });
  if (mine == board.end()) throw Failure("leaderboardShortCode", "NO_ENTRY");
  // The windows may reach past either end, since Told cuts them. With the caller at index 2 and
  // entryCount 5, the window starts at -3 and spans 11 places, so indexes 0 to 7 are told: the
  // five rows below the caller stay, and none are added for those lacking above.
  return JsonValue::Object({{"first", Told(c, board, 0, first)},
                            {"data", Told(c, board, mine - board.begin() - around, 2 * around + 1)},
                            {"last", Told(c, board, std::ssize(board) - last, last)}});
}

// Gives the same three lists as AroundMe, so that a client can read both alike, but only "data" is
// ever filled. The offset counts from 0, while the told ranks count from 1.
JsonValue Page(Call& c, const Board& board) {
  return JsonValue::Object(
      {{"first", JsonValue::Array()},
       {"data", Told(c, board, Number(c, "offset", 0, AnyInt), Number(c, "entryCount", 0, MostRows))},
       {"last", JsonValue::Array()}});
}

JsonValue LeaderboardData(Call& c) { return Page(c, Named(c)); }

JsonValue GetClanLeaderboard(Call& c) {
  if (c.body["shortCode"].Text() != "CLAN") throw Failure("shortCode");
  return Page(c, AllClans(c));
}

JsonValue Post(Call& c) {
  // Rows compare score by score from the left: (12, 0, 0) replaces (11, 99, 99), but not the other
  // way round. Equal scores pass as well, so a changed country is stored with them, whereas one
  // sent along with lower scores is dropped.
  const std::string board = c.body["scoreEventKey"].Text();
  if (board == "POST_TO_CHALLENGE") {
    PostToChallenge(c);
  } else if (board == "POST_TO_GLOBAL") {
    // A post that comes late never lowers a row.
    c.db.Do(
        "insert into hosted_scores values(?1, ?2, ?3, ?4, ?5) on conflict(player) do update "
        "set country = ?2, score1 = ?3, score2 = ?4, score3 = ?5 "
        "where (?3, ?4, ?5) >= (score1, score2, score3)",
        c.player, c.body.Has("partition") ? Key(c.body["partition"]) : "", Number(c, "score1", 0, 1'000'000),
        Number(c, "score2", 0, AnyInt), Number(c, "score3", 0, AnyInt));
  } else {
    throw Failure("scoreEventKey");
  }
  return {};
}

// Names and clans are looked up when a board is read, so there is nothing to rewrite.
JsonValue RefreshGlobalBoards(Call&) { return {}; }

void Forget(Call& c) { c.db.Do("delete from hosted_scores where player = ?", c.player); }

}  // namespace

void Rank(Board& board) {
  // Arrays compare lexicographically, so the second score matters only where the first is equal,
  // and the third only where both are. On a tie in PlayersOf, stored players stay ahead of
  // neighbours because they were added first.
  StableSort(board, [](auto& a, auto& b) { return a.scores > b.scores; });
}

JsonValue Told(Call& c, const Board& board, std::int64_t from, std::int64_t count) {
  JsonValue rows = JsonValue::Array();
  // The end is reckoned from the uncut start, so a negative start shortens the window instead of
  // shifting it. A start beyond the board or a count of 0 gives an empty list.
  for (auto place = std::max<std::int64_t>(from, 0); place < std::min(from + count, std::ssize(board));
       place++) {
    const Row& row = board[std::size_t(place)];
    // Add hands back the stored element, so the fields set further down land in the list itself.
    JsonValue& told = rows.Add(JsonValue::Object({{"userId", Text(row.who)},
                                                  {"rank", place + 1},
                                                  {"score1", row.scores[0]},
                                                  {"score2", row.scores[1]},
                                                  {"score3", row.scores[2]}}));
    // A clan in the row wins over the player's present one, so a row keeps standing for its clan
    // even after its player has moved on.
    const Id clan = row.clan ? row.clan : ClanOf(c, row.who);
    if (clan) {
      // A clan may end while a tournament of its runs.
      const auto [name, icon] =
          c.db.Row<std::string, std::string>("select name, icon from hosted_clans where id = ?", clan)
              .value_or(std::tuple<std::string, std::string>("-", "NONE"));
      told.Set("clanId", Text(clan));
      told.Set("clanName", name);
      told.Set("clanIcon", icon);
      if (row.clan) told.Set("teamName", name);
    }
    // Clan rows are told with teamName instead, since their who need not be a player.
    if (!row.clan) told.Set("userName", NameOf(c, row.who));
  }
  return rows;
}

extern const GameEvents boardEvents{
    {"POST_TO_LEADERBOARD", Post},
    {"REFRESH_GLOBAL_LB", RefreshGlobalBoards},
    {"GET_CLAN_LEADERBOARD", GetClanLeaderboard},
};

// The primary key on player is what the "on conflict(player)" in Post depends on: one row per
// player.
extern const Service boards{"hosted boards",
                            {"create table hosted_scores(player integer primary key, country text, "
                             "score1 int, score2 int, score3 int)"},
                            {{"POST /hosted/AroundMeLeaderboard", Typed<AroundMe>},
                             {"POST /hosted/LeaderboardData", Typed<LeaderboardData>}},
                            nullptr,
                            Forget};

}  // namespace server::hosted
