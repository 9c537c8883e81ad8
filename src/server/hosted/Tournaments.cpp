// Challenges: the player tournament, a clan's task, and the clan tournament with one linked board for each of
// its clans. A tournament is ISSUED until a game starts it, RUNNING for its hours, then COMPLETE; one that
// nobody starts is EXPIRED. Invented entrants have no stored points: theirs follow from the clock.
#include "server/hosted/Tournaments.h"

#include <fmt/format.h>

#include "server/Neighbours.h"
#include "server/hosted/Clans.h"

namespace server::hosted {

namespace {

// Stored as numbers, told by name. A linked board goes through the states of its tournament.
enum Kind { TOURNAMENT, CLAN_TASK, CLAN_TOURNAMENT, LINKED };
enum State { ISSUED, RUNNING, COMPLETE, EXPIRED };
constexpr const char* ShortCodes[] = {"TOURNAMENT", "CLAN_TASK", "CLAN_TOURNAMENT", "CLAN_TASK"};
constexpr const char* StateNames[] = {"ISSUED", "RUNNING", "COMPLETE", "EXPIRED"};

constexpr Moment StartWindow = 6 * Hour;  // a game starts a tournament from so long before its start date on
constexpr Moment KeptFor = 30 * Day;
constexpr int MostPointsAPost = 10'000;

struct Challenge {
  Id id;
  int kind, state;
  Id clan;  // of a task and a linked board
  Moment start, end, changed;
  int target;
  std::string type;
  bool forced;  // a developer has ended it

  bool Open() const { return state == ISSUED || state == RUNNING; }
};

std::optional<Challenge> Find(Call& c, Id id) {
  auto row = c.db.Row<Id, int, int, Id, Moment, Moment, Moment, int, std::string, bool>(
      "select id, kind, state, clan, starts, ends, changed, target, type, forced from hosted_challenges "
      "where id = ?",
      id);
  if (!row) return {};
  return std::apply([](auto&... fields) { return Challenge{fields...}; }, *row);
}

const JsonValue& RulesOf(Call& c, int kind) {
  return Setting(c, kind == TOURNAMENT ? "tournament" : kind == CLAN_TASK ? "clanTask" : "clanTournament");
}

Moment Duration(Call& c, int kind) { return Hours(RulesOf(c, kind)["settings"]["DURATION_HOURS"]); }

bool Entered(Call& c, Id challenge, Id player) {
  return c.db.One<bool>("select 1 from hosted_entries where challenge = ? and player = ?", challenge, player)
      .has_value();
}

Id LinkedBoard(Call& c, Id tournament, Id clan) {
  return c.db.One<Id>("select id from hosted_challenges where parent = ? and clan = ?", tournament, clan)
      .value_or(0);
}

// Those who take part may read it, and the members of a clan that does.
Challenge Readable(Call& c, Id id) {
  const auto challenge = Find(c, id);
  const Id clan = ClanOf(c, c.player);
  auto ours = [&] { return clan && (challenge->clan == clan || LinkedBoard(c, id, clan)); };
  auto played = [&] {
    return c.db.One<bool>(
        "select 1 from hosted_challenges join hosted_entries on challenge = id "
        "where (id = ?1 or parent = ?1) and player = ?2",
        id, c.player);
  };
  if (!challenge || (!ours() && !played())) throw Failure("NO_DATA");
  return *challenge;
}

Challenge Asked(Call& c) { return Readable(c, c.body["challengeId"].Long()); }

// ---- Boards

struct Standings {
  Board board;
  Moment changed;  // when points or state last did

  std::int64_t Sum() const {
    std::int64_t sum = 0;
    for (const Row& row : board) sum += row.scores[0];
    return sum;
  }
};

Standings StandingsOf(Call& c, const Challenge& challenge) {
  Standings s{.changed = challenge.changed};
  const Moment until = std::min(c.now, challenge.end);
  const bool begun = challenge.state == RUNNING || challenge.state == COMPLETE;
  const int pointsAWin = RulesOf(c, challenge.kind)["neighbourPointsAWin"].Int();
  for (auto [who, clan, points] : c.db.All<Id, Id, std::int64_t>(
           "select player, clan, points from hosted_entries where challenge = ?", challenge.id)) {
    // A clan's row has what its real members posted; the invented ones' points come from its linked board.
    std::vector<std::tuple<Id>> playing{{who}};
    if (clan)
      playing = c.db.All<Id>("select player from hosted_entries where challenge = ?",
                             LinkedBoard(c, challenge.id, clan));
    for (auto [player] : playing) {
      const Neighbour* neighbour = begun ? NeighbourOf(player) : nullptr;
      const int wins = neighbour ? neighbour->Wins(challenge.start, until) : 0;
      points += wins * pointsAWin;
      if (wins > 0) s.changed = std::max(s.changed, neighbour->LastWin(until));
    }
    s.board.push_back({who, clan, {std::min(points, AnyInt)}});
  }
  Rank(s.board);
  return s;
}

// Two changes never share a moment, for a game asks by it whether anything is new.
void Touch(Call& c, Id id) {
  for (auto [each] : c.db.All<Id>("select id from hosted_challenges where id = ?1 or parent = ?1", id))
    c.db.Do("update hosted_challenges set changed = ? where id = ?",
            std::max(c.now, StandingsOf(c, *Find(c, each)).changed + 1), each);
}

void Enter(Call& c, Id challenge, Id player, Id forClan = 0) {
  c.db.Do("insert or ignore into hosted_entries values(?, ?, ?, 0)", challenge, player, forClan);
}

// ---- States

JsonValue About(const Challenge& challenge) {
  return JsonValue::Object({{"challenge", JsonValue::Object({{"challengeId", Text(challenge.id)},
                                                             {"shortCode", ShortCodes[challenge.kind]},
                                                             {"state", StateNames[challenge.state]}})}});
}

// To its entrants; of a task, to all who are in the clan now.
void Announce(Call& c, const Challenge& challenge, std::string_view messageClass, const JsonValue& data) {
  if (challenge.kind == CLAN_TASK) {
    for (Id member : MembersOf(c, challenge.clan)) Push(c, member, messageClass, data);
    return;
  }
  for (auto [player] : c.db.All<Id>("select distinct player from hosted_challenges join hosted_entries on "
                                    "challenge = id where id = ?1 or parent = ?1",
                                    challenge.id))
    Push(c, player, messageClass, data);
}

// `due` is when the state ends by itself; 0: never.
Challenge Become(Call& c, Id id, State state, Moment start, Moment end) {
  const Moment due = state == ISSUED ? start : state == RUNNING ? end : 0;
  c.db.Do(
      "update hosted_challenges set state = ?2, starts = ?3, ends = ?4, due = iif(id = ?1, ?5, 0) "
      "where id = ?1 or parent = ?1",
      id, state, start, end, due);
  Touch(c, id);
  return *Find(c, id);
}

void Begin(Call& c, Id id, int kind) {
  const Challenge running = Become(c, id, RUNNING, c.now, c.now + Duration(c, kind));
  Announce(c, running, "ChallengeStarted", About(running));
}

void Conclude(Call& c, const Challenge& challenge) {
  const Moment end = std::min(c.now, challenge.end);
  const Challenge over = Become(c, challenge.id, COMPLETE, std::min(challenge.start, end), end);
  if (over.kind != CLAN_TASK) return;
  Announce(c, over, "ChallengeDrawn", About(over));
  Announce(c, over, "TASK_COMPLETE", JsonValue::Object({{"challengeId", Text(over.id)}}));
}

void Settle(Call& c) {
  for (auto [id] : c.db.All<Id>("select id from hosted_challenges where due between 1 and ?", c.now)) {
    const Challenge challenge = *Find(c, id);
    if (challenge.state == ISSUED)
      Become(c, id, EXPIRED, challenge.start, challenge.end);
    else
      Conclude(c, challenge);
  }
}

// What is long over goes, unless somebody has yet to claim it.
void Sweep(Call& c) {
  for (auto [id] : c.db.All<Id>("select id from hosted_challenges where parent = 0 and ends < ?"
                                " and id not in (select tournament from hosted_players)"
                                " and id not in (select cast(value as int) from hosted_private)",
                                c.now - KeptFor)) {
    for (auto [each] :
         c.db.All<Id>("delete from hosted_challenges where id = ?1 or parent = ?1 returning id", id)) {
      c.db.Do("delete from hosted_entries where challenge = ?", each);
      c.db.Do("delete from hosted_told where challenge = ?", each);
    }
  }
}

Id Issue(Call& c, Kind kind, int league, Id clan = 0) {
  Sweep(c);
  const Id id = NewId(c);
  c.db.Do("insert into hosted_challenges(id, kind, league, clan) values(?, ?, ?, ?)", id, kind, league, clan);
  const Moment start = c.now + StartWindow + Hours(RulesOf(c, kind)["gatherHours"]);
  Become(c, id, ISSUED, start, start + Duration(c, kind));
  return id;
}

// Real players meet each other first: a tournament that has room takes them during its first hours, too.
std::optional<Id> WithRoom(Call& c, Kind kind, int league, Id clan = 0) {
  const JsonValue& rules = RulesOf(c, kind);
  return c.db.One<Id>(
      "select id from hosted_challenges t where due > 0 and kind = ? and league = ? and starts > ?"
      " and (select count(*) from hosted_entries where challenge = t.id) < ?"
      " and not exists (select 1 from hosted_challenges where parent = t.id and clan = ?)",
      kind, league, c.now - Hours(rules["lateEntryHours"]), rules["settings"]["MAX_PLAYERS"].Int(), clan);
}

void RequireEnabled(Call& c, Kind kind) {
  if (!RulesOf(c, kind)["enabled"].Flag()) throw Failure("FEATURE_DISABLED");
}

JsonValue Joined(Id challenge) { return JsonValue::Object({{"challengeId", Text(challenge)}}); }

template <Kind kind>
JsonValue Start(Call& c) {
  const Challenge challenge = Asked(c);
  if (challenge.kind != kind) throw Failure("challengeId");
  if (challenge.state != ISSUED) return {};
  if (c.now < challenge.start - StartWindow) throw Failure("NOT_READY");
  Begin(c, challenge.id, kind);
  return {};
}

JsonValue GetChallengeData(Call& c) {
  const Challenge challenge = Asked(c);
  const Standings standings = StandingsOf(c, challenge);
  JsonValue data = JsonValue::Object({{"state", StateNames[challenge.state]}});
  if (challenge.forced) data.Set("debugData", JsonValue::Object({{"endedAt", challenge.end}}));
  // Not "at least": after a push a game names the moment at which it heard it, and a push has no dates.
  if (c.body["lastEvent"].Long() == standings.changed) {
    data.Set("UP_TO_DATE", true);
    return data;
  }
  const JsonValue& settings = RulesOf(c, challenge.kind)["settings"];
  const bool ofOneClan = challenge.clan != 0;
  data.Set("leaderboard", Told(c, standings.board, 0, AnyInt));
  data.Set("startDate", challenge.start);
  // A game measures its own opponents against the full length.
  data.Set("endDate", challenge.forced ? challenge.start + Duration(c, challenge.kind) : challenge.end);
  data.Set("playerCount", standings.board.size());
  data.Set("lastEvent", standings.changed);
  data.Set("minPlayers", ofOneClan ? 1 : settings["MIN_PLAYERS"].Int());
  data.Set("maxPlayers", ofOneClan ? MostMembers : settings["MAX_PLAYERS"].Int());
  if (!ofOneClan) return data;
  JsonValue members = JsonValue::Array();
  for (const Row& row : standings.board) members.Add(Text(row.who));
  data.Set("extraData",
           JsonValue::Object({{"type", challenge.type}, {"value", challenge.target}, {"members", members}}));
  return data;
}

JsonValue DebugEnd(Call& c) {
  OnlyForDevelopers(c);
  const Id asked = Asked(c).id;
  const Id parent = *c.db.One<Id>("select parent from hosted_challenges where id = ?", asked);
  const Challenge challenge = *Find(c, parent ? parent : asked);
  if (!challenge.Open()) return {};
  c.db.Do("update hosted_challenges set forced = 1 where id = ?", challenge.id);
  Conclude(c, challenge);
  return {};
}

// ---- The player tournament

std::optional<Challenge> OwnTournament(Call& c) {
  return Find(c, *c.db.One<Id>("select tournament from hosted_players where id = ?", c.player));
}

JsonValue JoinTournament(Call& c) {
  Number(c, "matchmakingPower", 0, AnyInt);  // there are too few players here to sort them by it
  RequireEnabled(c, TOURNAMENT);
  // One that is over stays the player's while there is something to claim.
  if (const auto held = OwnTournament(c)) {
    const auto points = c.db.One<int>("select points from hosted_entries where challenge = ? and player = ?",
                                      held->id, c.player);
    if (held->Open() || points > 0) return Joined(held->id);
  }
  const int league = *c.db.One<int>("select league from hosted_players where id = ?", c.player);
  auto id = WithRoom(c, TOURNAMENT, league);
  if (!id) {
    id = Issue(c, TOURNAMENT, league);
    const int count = RulesOf(c, TOURNAMENT)["neighbours"].Int();
    for (auto* neighbour : SomeNeighbours(std::uint64_t(*id), std::size_t(count)))
      Enter(c, *id, neighbour->id);
  }
  Enter(c, *id, c.player);
  Touch(c, *id);
  c.db.Do("update hosted_players set tournament = ? where id = ?", *id, c.player);
  return Joined(*id);
}

// It names no tournament, so a late repetition must not end the next one.
JsonValue FinishTournament(Call& c) {
  const auto score = Number(c, "score", 0, AnyInt);
  const auto held = OwnTournament(c);
  if (!held) return {};
  if (held->Open()) throw Failure("NOT_FINISHED");
  c.db.Do("update hosted_players set tournament = 0, last_score = ? where id = ?", score, c.player);
  return {};
}

JsonValue TesterJoin(Call& c) {
  OnlyForDevelopers(c);
  const auto index = Number(c, "testUserIndex", 0, AnyInt);
  const auto held = OwnTournament(c);
  if (!held || !held->Open()) throw Failure("NO_DATA");
  const int players = *c.db.One<int>("select count(*) from hosted_entries where challenge = ?", held->id);
  if (players >= RulesOf(c, TOURNAMENT)["settings"]["MAX_PLAYERS"].Int()) throw Failure("FULL");
  Enter(c, held->id, TestUser(c, fmt::format("TestUser{}", index)));
  Touch(c, held->id);
  return Joined(held->id);
}

// ---- A clan's challenges

// The latest, which may be over.
std::optional<Challenge> Latest(Call& c, Id clan, Kind kind) {
  const auto ids = c.db.Row<Id, Id>("select task, tournament from hosted_clans where id = ?", clan);
  if (!ids) return {};
  return Find(c, kind == CLAN_TASK ? std::get<0>(*ids) : std::get<1>(*ids));
}

JsonValue CreateClanTask(Call& c) {
  Forced(c);
  const Id clan = OwnClan(c);
  const auto wanted = Number(c, "scoreToWin", 0, 1'000'000);
  const std::string type = Written(c.body["taskType"], 30);
  RequireEnabled(c, CLAN_TASK);
  if (const auto task = Latest(c, clan, CLAN_TASK); task && task->Open()) return Joined(task->id);

  const Id id = Issue(c, CLAN_TASK, 0, clan);
  c.db.Do("update hosted_challenges set target = ?, type = ? where id = ?",
          wanted > 0 ? wanted : RulesOf(c, CLAN_TASK)["scoreToWin"].Int(), type, id);
  for (Id member : MembersOf(c, clan)) Enter(c, id, member);
  c.db.Do("update hosted_clans set task = ? where id = ?", id, clan);
  Begin(c, id, CLAN_TASK);
  return Joined(id);
}

// A task that has reached its target or its time was closed before this request had its turn.
JsonValue FinishClanTask(Call& c) {
  const Challenge task = Asked(c);
  if (task.kind != CLAN_TASK) throw Failure("challengeId");
  if (task.Open()) throw Failure("NOT_FINISHED");
  return {};
}

// The first of the members is the master, on whose row the clan's points are booked.
void EnterClan(Call& c, Id tournament, Id clan, const std::vector<Id>& members) {
  const Id linked = NewId(c);
  c.db.Do(
      "insert into hosted_challenges(id, kind, clan, parent, state, starts, ends) "
      "select ?, ?, ?, id, state, starts, ends from hosted_challenges where id = ?",
      linked, LINKED, clan, tournament);
  for (Id member : members) Enter(c, linked, member);
  Enter(c, tournament, members.front(), clan);
}

JsonValue JoinClanTournament(Call& c) {
  Forced(c);
  const Id clan = OwnClan(c);
  Number(c, "matchmakingPower", 0, AnyInt);
  RequireEnabled(c, CLAN_TOURNAMENT);
  if (const auto held = Latest(c, clan, CLAN_TOURNAMENT); held && held->Open()) return Joined(held->id);

  const std::vector<Id> members = MembersOf(c, clan);
  auto id = WithRoom(c, CLAN_TOURNAMENT, 0, clan);
  if (!id) {
    id = Issue(c, CLAN_TOURNAMENT, 0);
    // Invented rivals send no more players than the clan has, so that a small one has a chance.
    for (Id rival : SomeInventedClans(c, *id, RulesOf(c, CLAN_TOURNAMENT)["rivals"].Int())) {
      std::vector<Id> theirs = MembersOf(c, rival);
      theirs.resize(std::min(theirs.size(), members.size()));
      EnterClan(c, *id, rival, theirs);
    }
  }
  EnterClan(c, *id, clan, members);
  Touch(c, *id);
  c.db.Do("update hosted_clans set tournament = ? where id = ?", *id, clan);
  return Joined(*id);
}

// It would end for every clan in it: before its time that is for developers.
JsonValue FinishClanTournament(Call& c) {
  const auto held = Latest(c, OwnClan(c), CLAN_TOURNAMENT);
  if (!held) throw Failure("NO_DATA");
  if (!held->Open()) return {};
  OnlyForDevelopers(c);
  Conclude(c, *held);
  return {};
}

}  // namespace

Board BoardOfChallenge(Call& c, Id challenge) { return StandingsOf(c, Readable(c, challenge)).board; }

void PostToChallenge(Call& c) {
  const auto points = Number(c, "score1", 0, MostPointsAPost);
  const auto challenge = Find(c, c.body["challengeId"].Long());
  if (!challenge || challenge->state != RUNNING) throw Failure("challengeInstanceId");
  Id row = c.player, clan = 0;
  if (challenge->kind == CLAN_TOURNAMENT) {
    clan = ClanOf(c, c.player);
    row = c.body["postAsId"].Long();
    if (!Entered(c, LinkedBoard(c, challenge->id, clan), c.player)) throw Failure("challengeInstanceId");
  } else if (challenge->clan && challenge->clan != ClanOf(c, c.player)) {
    throw Failure("challengeInstanceId");  // who has left no longer plays for the clan
  }
  if (!c.db.Do(
          "update hosted_entries set points = points + ? where challenge = ? and player = ? and clan = ?",
          points, challenge->id, row, clan))
    throw Failure("challengeInstanceId");
  Touch(c, challenge->id);
}

void ConcludeReachedTask(Call& c) {
  const auto task = Latest(c, ClanOf(c, c.player), CLAN_TASK);
  if (task && task->Open() && StandingsOf(c, *task).Sum() >= task->target) Conclude(c, *task);
}

// Games poll the clan tournament by themselves; of the other boards they hear only here.
void TellOfChangedBoards(Call& c) {
  const Id clan = ClanOf(c, c.player);
  const auto tournament = Latest(c, clan, CLAN_TOURNAMENT);
  for (auto& challenge : {OwnTournament(c), Latest(c, clan, CLAN_TASK),
                          tournament ? Find(c, LinkedBoard(c, tournament->id, clan)) : std::nullopt}) {
    if (!challenge) continue;
    const Standings standings = StandingsOf(c, *challenge);
    if (!c.db.Do("insert into hosted_told values(?1, ?2, ?3) on conflict do update set changed = ?3 "
                 "where changed != ?3",
                 challenge->id, c.player, standings.changed))
      continue;
    JsonValue message = About(*challenge);
    message.Set("leaderboardData", Told(c, standings.board, 0, AnyInt));
    Push(c, c.player, "ChallengeChanged", message);
  }
}

void NameChallengesOfClan(Call& c, Id clan, JsonValue& record) {
  if (const auto task = Latest(c, clan, CLAN_TASK); task && task->Open())
    record.Set("clanTask", Text(task->id));
  const auto tournament = Latest(c, clan, CLAN_TOURNAMENT);
  if (!tournament || !tournament->Open()) return;
  const Id master = *c.db.One<Id>("select player from hosted_entries where challenge = ? and clan = ?",
                                  tournament->id, clan);
  record.Set("clanTournament", Text(tournament->id));
  record.Set("clanTournamentMaster", Text(master));
  record.Set("linkedId", Text(LinkedBoard(c, tournament->id, clan)));
}

extern const GameEvents tournamentEvents{
    {"GET_CHALLENGE_DATA", GetChallengeData},
    {"DEBUG_END_CHALLENGE", DebugEnd},
    {"JOIN_TOURNAMENT", JoinTournament},
    {"START_TOURNAMENT", Start<TOURNAMENT>},
    {"FINISH_TOURNAMENT", FinishTournament},
    {"TESTER_JOIN_TOURNAMENT", TesterJoin},
    {"CREATE_CLAN_TASK", CreateClanTask},
    {"FINISH_CLAN_TASK", FinishClanTask},
    {"JOIN_CLAN_TOURNAMENT", JoinClanTournament},
    {"START_CLAN_TOURNAMENT", Start<CLAN_TOURNAMENT>},
    {"FINISH_CLAN_TOURNAMENT", FinishClanTournament},
};

extern const Service tournaments{
    "hosted tournaments",
    {"create table hosted_challenges(id integer primary key, kind int, state int default 0,"
     " league int default 0, clan int, parent int default 0, starts int, ends int, due int default 0,"
     " changed int default 0, target int default 0, type text default 'NONE', forced int default 0);"
     "create index hosted_challenges_by_due on hosted_challenges(due);"
     "create index hosted_challenges_by_parent on hosted_challenges(parent, clan)",
     "create table hosted_entries(challenge int, player int, clan int, points int,"
     " primary key(challenge, player, clan)) without rowid",
     "create table hosted_told(challenge int, player int, changed int, primary key(challenge, player)) "
     "without rowid"},
    {},
    Settle};

}  // namespace server::hosted
