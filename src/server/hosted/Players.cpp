// A player's own record: the login, name, language, league, private values and the cloud save.
#include <fmt/format.h>

#include "server/Neighbours.h"
#include "server/hosted/Clans.h"
#include "server/hosted/Tournaments.h"

namespace server::hosted {

namespace {

// Stores and reads what belongs to one player, mostly in hosted_players, with private values and
// test users in tables of their own. Authenticate finds the player by device, and Visit then
// enrols them, which creates the row that the other handlers read without checking that it exists.
// Game events such as saving and loading go through playerEvents, typed requests through the
// routes of the service. NameOf, LevelOf and TestUser serve the other parts of the backend and
// also cover invented players or test users.
constexpr Moment SessionLife = 14 * Day;
constexpr std::size_t LongestName = 30, LargestSave = 256 * 1024;
constexpr int MostPrivateValues = 20, HighestLeague = 99;
constexpr std::int64_t AnyLong = std::numeric_limits<std::int64_t>::max();

JsonValue Authenticate(Call& c) {
  // The player is known only from here on, and Visit works on c.player, so this must come first.
  c.player = PlayerOfDevice(c, Key(c.body["deviceId"]));
  Visit(c);
  DropUnkeptMessages(c);  // a new connection reads everything anyway
  // Visit has just enrolled the player, so the mailbox is there to be read.
  return JsonValue::Object(
      {{"userId", Text(c.player)},
       {"authToken", OpenSession(c, c.player, SessionLife)},
       {"mailbox", *c.db.One<std::string>("select mailbox from hosted_players where id = ?", c.player)}});
}

// Only the last four digits of the id count: 120042 becomes "Player0042", and so does 130042. The
// name is for display and doesn't identify anybody.
std::string NameOfTheNameless(Id who) { return fmt::format("Player{:04}", who % 10000); }

JsonValue ChangeUserDetails(Call& c) {
  c.db.Do("update players set name = ? where id = ?", Written(c.body["displayName"], LongestName), c.player);
  Reintroduce(c, NameOfTheNameless(c.player));
  return {};
}

// Nobody logs in as a test user, so the password is not kept.
JsonValue Register(Call& c) {
  OnlyForDevelopers(c);
  const std::string userName = Key(c.body["userName"]);
  if (c.body["password"].Text().empty()) throw Failure("password", "REQUIRED");
  if (c.db.One<Id>("select player from hosted_testers where name = ?", userName))
    throw Failure("USERNAME", "TAKEN");
  // TestUser would return a known tester instead of failing, and the next line would rename them;
  // hence the check for a taken name above. A new one is first named after the user name, then
  // given the display name.
  const Id id = TestUser(c, userName);
  c.db.Do("update players set name = ? where id = ?", Written(c.body["displayName"], LongestName), id);
  return JsonValue::Object({{"userId", Text(id)}});
}

// There is no relay here, so a search ends at once.
JsonValue Matchmaking(Call& c) {
  const JsonValue match = JsonValue::Object({{"matchShortCode", Key(c.body["matchShortCode"])}});
  // The result travels as a pushed message, not in the answer. A cancelled search gets none.
  if (c.body["action"].Text() != "cancel") Push(c, c.player, "MatchNotFound", match);
  return {};
}

// Brings together the player's row, person, level and clan. What is unset is left out instead of
// sent empty: a tournament of 0 means none, so there is no "challengeId" then.
JsonValue GetPlayerData(Call& c) {
  const auto [language, tournament, lastScore, progress, league, nextRequest] =
      *c.db.Row<std::string, Id, int, std::int64_t, int, Moment>(
          "select language, tournament, last_score, progress, league, next_request from hosted_players "
          "where id = ?",
          c.player);
  const Person person = PersonOf(c, c.player);
  JsonValue data =
      JsonValue::Object({{"country", person.country.empty() ? Setting(c, "country") : person.country},
                         {"lastTournamentScore", lastScore},
                         {"status", "CLEAN"},
                         {"progress", progress},
                         {"score", LevelOf(c, c.player)},
                         {"league", league},
                         {"nextRequest", nextRequest},
                         {"tournamentSettings", Setting(c, "tournament")["settings"]}});
  if (!person.name.empty()) data.Set("displayName", person.name);
  if (!language.empty()) data.Set("language", language);
  if (tournament) data.Set("challengeId", Text(tournament));
  if (const Id clan = ClanOf(c, c.player)) data.Set("clanId", Text(clan));
  // These two private values are written by SetPrivateData under the keys on the left, and told
  // under the names on the right.
  for (auto [key, name] :
       {std::pair("CLAN_TASK", "lastClanTask"), {"LAST_CLAN_TOURNAMENT", "lastClanTournament"}})
    if (auto value = c.db.One<std::string>("select value from hosted_private where player = ? and key = ?",
                                           c.player, key))
      data.Set(name, *value);
  return data;
}

// A save that comes late doesn't replace one that was further.
JsonValue SaveGame(Call& c) {
  const std::string saved = c.body["base64"].Text();
  if (saved.empty() || saved.size() > LargestSave) throw Failure("base64");
  // The condition on progress guards the whole row, so lives and coins never come from another
  // save than the stored one. With 50 stored, a save at 40 changes nothing, while one at 50
  // replaces it.
  c.db.Do(
      "update hosted_players set progress = ?1, saved = ?2, lives = ?3, coins = ?4 "
      "where id = ?5 and progress <= ?1",
      Number(c, "progress", 0, AnyLong), saved, Number(c, "lives", 0, AnyInt),
      Number(c, "premiumCurrency", 0, AnyInt), c.player);
  // Progress is read back, not echoed: after a refused save at 40 the answer says 50.
  return JsonValue::Object(
      {{"progress", *c.db.One<std::int64_t>("select progress from hosted_players where id = ?", c.player)},
       {"status", "CLEAN"}});
}

JsonValue LoadGame(Call& c) {
  const auto [progress, saved] = *c.db.Row<std::int64_t, std::string>(
      "select progress, saved from hosted_players where id = ?", c.player);
  // A game further on than the stored save is not set back: with 50 stored, one at 50 may load and
  // one at 60 may not. "NONE" is the column's default, for a player who has never saved.
  const bool canLoad = progress >= Number(c, "progress", 0, AnyLong) && saved != "NONE";
  return JsonValue::Object({{"canLoad", canLoad}, {"base64", canLoad ? saved : "NONE"}});
}

JsonValue SetLanguage(Call& c) {
  c.db.Do("update hosted_players set language = ? where id = ?", Key(c.body["language"]), c.player);
  return {};
}

JsonValue SetLeague(Call& c) {
  c.db.Do("update hosted_players set league = ? where id = ?", Number(c, "league", 0, HighestLeague),
          c.player);
  return {};
}

JsonValue SetPrivateData(Call& c) {
  const std::string key = Key(c.body["key"]), value = Key(c.body["value"]);
  // The old value goes before the count, so replacing one of 20 leaves 19 and passes, while a 21st
  // key is refused. The value "NONE" stops after the deletion, which makes it the way to remove a
  // key.
  c.db.Do("delete from hosted_private where player = ? and key = ?", c.player, key);
  if (value == "NONE") return {};
  if (*c.db.One<int>("select count(*) from hosted_private where player = ?", c.player) >= MostPrivateValues)
    throw Failure("key", "TOO_MANY");
  c.db.Do("insert into hosted_private values(?, ?, ?)", c.player, key, value);
  return {};
}

void Forget(Call& c) {
  c.db.Do("delete from hosted_private where player = ?", c.player);
  c.db.Do("delete from hosted_answers where player = ?", c.player);
  c.db.Do("delete from hosted_players where id = ?", c.player);
}

// Does nothing for a player who already has a row, so it can run at each visit and the mailbox
// stays the same.
void Enrol(Call& c) {
  if (c.db.One<bool>("select 1 from hosted_players where id = ?", c.player)) return;
  // A device counts the messages that it has taken by the mailbox, so the count of one server never confirms
  // those of another.
  c.db.Do("insert into hosted_players(id, mailbox) values(?, ?)", c.player, NewToken().substr(0, 8));
  // Looks for invented clans by itself and founds them only if there are none, so it does its work
  // for the first player and returns at once for later ones.
  FoundInventedClans(c);
}

}  // namespace

// Every change wakes the waiting polls, which come here: so the mark of presence is not moved each time.
void Visit(Call& c) {
  // Enrolment comes first, as the update below needs the row. The mark moves only when it is more
  // than a minute old. A clan task that has reached its target is concluded here, so that
  // FinishClanTask finds it closed.
  Enrol(c);
  c.db.Do("update hosted_players set seen = ?1 where id = ?2 and seen < ?1 - ?3", c.now, c.player, Minute);
  ConcludeReachedTask(c);
}

std::string NameOf(Call& c, Id who) {
  std::string name = PersonOf(c, who).name;
  return name.empty() ? NameOfTheNameless(who) : name;
}

// An invented player's level follows from the clock and the rules, and is not stored. A real
// player without a score is at 0.
int LevelOf(Call& c, Id who) {
  if (auto neighbour = NeighbourOf(who)) return neighbour->Level(c.now, c.rules.Levels());
  return c.db.One<int>("select score1 from hosted_scores where player = ?", who).value_or(0);
}

// The same name gives the same player each time, so TesterJoin can repeat an index without making
// a second one. This adds no row to hosted_players itself; Enrol does that.
Id TestUser(Call& c, const std::string& name) {
  if (auto known = c.db.One<Id>("select player from hosted_testers where name = ?", name)) return *known;
  const Id id = NewPlayer(c, NewToken());
  c.db.Do("insert into hosted_testers values(?, ?)", name, id);
  c.db.Do("update players set name = ? where id = ?", name, id);
  return id;
}

extern const GameEvents playerEvents{
    {"GET_PLAYER_DATA", GetPlayerData}, {"SAVE_GAME", SaveGame},   {"LOAD_GAME", LoadGame},
    {"SET_LANGUAGE", SetLanguage},      {"SET_LEAGUE", SetLeague}, {"SET_PRIVATE_DATA", SetPrivateData},
};

// Authentication is open because it is what hands out the session token. Forget removes the
// player's rows from the tables keyed by their id, but leaves hosted_testers alone.
extern const Service players{
    "hosted players",
    {"create table hosted_players(id integer primary key, mailbox text, seen int default 0,"
     " language text default '', league int default 0, tournament int default 0, last_score int default 0,"
     " next_request int default 0, progress int default 0, lives int default 0, coins int default 0,"
     " saved text default 'NONE')",
     "create table hosted_private(player int, key text, value text, primary key(player, key)) without rowid",
     "create table hosted_testers(name text primary key, player int) without rowid"},
    {{"POST /hosted/DeviceAuthentication", Typed<Authenticate>, Route::OPEN},
     {"POST /hosted/ChangeUserDetails", Typed<ChangeUserDetails>},
     {"POST /hosted/Registration", Typed<Register>},
     {"POST /hosted/Matchmaking", Typed<Matchmaking>}},
    nullptr,
    Forget};

}  // namespace server::hosted
