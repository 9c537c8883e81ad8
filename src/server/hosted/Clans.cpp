// Founding, finding, joining and leaving clans, and who may do what in them.
#include "server/hosted/Clans.h"

#include "framework/Unicode.h"
#include "server/Neighbours.h"
#include "server/hosted/Tournaments.h"

namespace server::hosted {

namespace {

constexpr std::size_t LongestName = 24, LongestDescription = 200;
constexpr int MostListed = 100;
// Somebody real counts as online while last seen less than this long ago.
constexpr Moment OnlineFor = 3 * Minute;

// ---- Records

JsonValue MemberRecord(Call& c, Id id, int helps) {
  // Without a row both values are 0, which also makes the member offline. For a neighbour, league
  // and online are overwritten below.
  auto [league, seen] = c.db.Row<int, Moment>("select league, seen from hosted_players where id = ?", id)
                            .value_or(std::tuple<int, Moment>());
  bool online = seen > c.now - OnlineFor;
  if (const Neighbour* neighbour = NeighbourOf(id)) {
    online = neighbour->Online(c.now);
    league = 2 * neighbour->temperament + int(neighbour->seed % 2);
    // Dividing and multiplying by Week rounds down to the start of the week, in step with the
    // stored helps. 20 wins since then add 3.
    helps += neighbour->Wins(c.now / Week * Week, c.now) / 6;  // what they give each other unseen
  }
  const JsonValue more = JsonValue::Object({{"score", LevelOf(c, id)}, {"LEAGUE", league}, {"HELPS", helps}});
  return JsonValue::Object(
      {{"id", Text(id)}, {"displayName", NameOf(c, id)}, {"online", online}, {"scriptData", more}});
}

JsonValue ClanRecord(Call& c, Id id, bool withMembers) {
  const auto row = c.db.Row<std::string, std::string, std::string, int, int>(
      "select name, description, icon, open, min_level from hosted_clans where id = ?", id);
  if (!row) throw Failure("NO_CLAN_DATA");
  JsonValue members = JsonValue::Array(), roles = JsonValue::Object();
  std::int64_t score = 0, weeklyHelps = 0;
  // Helps from an earlier week read as 0 without being rewritten; GiveLives resets the stored
  // count at the next gift.
  for (auto [member, role, helps] : c.db.All<Id, int, int>(
           "select player, role, iif(helped / ?1 = ?2 / ?1, helps, 0) from hosted_members where clan = ?3",
           Week, c.now, id)) {
    // The totals are taken from the finished member records, so weeklyHelps includes what is added
    // for neighbours there.
    const JsonValue& more = members.Add(MemberRecord(c, member, helps))["scriptData"];
    score += more["score"].Long();
    weeklyHelps += more["HELPS"].Long();
    // Plain members are left out of the roles: a missing entry means MEMBER.
    if (role != MEMBER) roles.Set(Text(member), role == MASTER ? "CLAN_MASTER" : "PROMOTED");
  }
  const auto& [name, description, icon, open, minLevel] = *row;
  JsonValue record = JsonValue::Object({{"clanId", Text(id)},
                                        {"clanName", name},
                                        {"description", description},
                                        {"iconCode", icon},
                                        {"isOpen", open},
                                        {"minRequirement", minLevel},
                                        {"memberCount", members.Size()},
                                        {"status", 0},
                                        {"teamScore", score},
                                        {"weeklyHelps", weeklyHelps}});
  // The members had to be gone through even for the short record, since the score, the helps and
  // the count come from them.
  if (!withMembers) return record;
  record.Set("members", members);
  record.Set("roles", roles);
  if (id == ClanOf(c, c.player)) NameChallengesOfClan(c, id, record);
  return record;
}

JsonValue GetMyClan(Call& c) { return JsonValue::Object({{"data", ClanRecord(c, OwnClan(c), true)}}); }

JsonValue GetClan(Call& c) {
  return JsonValue::Object({{"data", ClanRecord(c, c.body["clanId"].Long(), true)}});
}

// First those that would take the player, and of them first those with real people.
JsonValue ListClans(Call& c) {
  const std::string filter = Key(c.body["nameFilter"]);
  // An empty text is found in every name, so "NONE" lists all clans.
  const std::string wanted = filter == "NONE" ? "" : ToLower(filter);
  const auto count = std::size_t(Number(c, "entryCount", 0, MostListed));
  auto toSkip = Number(c, "offset", 0, AnyInt);
  JsonValue list = JsonValue::Array();
  // False sorts before true, so each condition names what should come later: too high a level, no
  // real member, not open. The id settles the rest and keeps the pages of one list consistent.
  for (auto& [id, name] : c.db.All<Id, std::string>(
           "select id, name from hosted_clans order by min_level > ?,"
           " not exists (select 1 from hosted_members join hosted_players p on p.id = player"
           " where clan = hosted_clans.id), not open, id",
           LevelOf(c, c.player))) {
    if (list.Size() == count) break;
    const bool matches = ToLower(name).find(wanted) != std::string::npos;
    // Only matches count towards the offset, as toSkip is touched only after a match. With an
    // offset of 2, the first two matches see 2 and 1 and are passed over, and the third sees 0 and
    // is listed.
    if (matches && toSkip-- <= 0) list.Add(ClanRecord(c, id, false));
  }
  return JsonValue::Object({{"list", list}});
}

// ---- Members

// -1 for somebody who is not in that clan.
int RoleIn(Call& c, Id clan, Id player) {
  // Being below MEMBER, -1 fails each comparison with a wanted role, so outsiders need no check of
  // their own.
  return c.db.One<int>("select role from hosted_members where clan = ? and player = ?", clan, player)
      .value_or(-1);
}

Id ClanRuledAs(Call& c, Role least) {
  // Relies on the order of Role: whoever holds a higher role passes for a lower one.
  const Id clan = OwnClan(c);
  if (RoleIn(c, clan, c.player) < least) throw Failure("NOT_ALLOWED");
  return clan;
}

void SetRole(Call& c, Id player, int role) {
  // Needs no clan, because a player has only one membership row. That the player is in the right
  // clan is for the caller to check.
  c.db.Do("update hosted_members set role = ? where player = ?", role, player);
}

// The invented member who makes room for a real one, if any.
Id Dispensable(Call& c, Id clan) {
  // The lowest id among them is taken. Neighbours who are promoted or master keep their place.
  for (Id member : MembersOf(c, clan))
    if (NeighbourOf(member) && RoleIn(c, clan, member) == MEMBER) return member;
  return 0;
}

void WithdrawJoinRequests(Call& c, Id player) {
  for (auto [clan, line] :
       c.db.All<Id, Id>("delete from hosted_join_requests where player = ? returning clan, line", player))
    Unsay(c, clan, line);
}

void Remove(Call& c, Id player) {
  // Comes first, because taking the line back looks up the clan through the membership that the
  // next statement deletes.
  WithdrawRequestForLives(c, player);
  c.db.Do("delete from hosted_members where player = ?", player);
}

void Leave(Call& c, Id clan, Id player) {
  // Has to be read before Remove, after which the role is gone.
  const bool wasMaster = RoleIn(c, clan, player) == MASTER;
  Remove(c, player);
  const std::vector<Id> left = MembersOf(c, clan);
  // The last one out takes the clan along, with its chat, join requests and bans. Nobody is left
  // to read a farewell, so none is written.
  if (left.empty()) {
    c.db.Do("delete from hosted_clans where id = ?", clan);
    c.db.Do("delete from hosted_chat where clan = ?", clan);
    c.db.Do("delete from hosted_join_requests where clan = ?", clan);
    c.db.Do("delete from hosted_bans where clan = ?", clan);
    return;
  }
  // Compared from the left: a real member beats any neighbour, then the higher role counts, then
  // the level. A real MEMBER of level 10 thus inherits before a PROMOTED neighbour of level 500.
  // In a full tie the lowest id wins.
  auto merit = [&](Id id) { return std::tuple(!NeighbourOf(id), RoleIn(c, clan, id), LevelOf(c, id)); };
  if (wasMaster) SetRole(c, std::ranges::max(left, {}, merit), MASTER);
  // The leaver is no longer a member here, so only those who remain are told.
  Say(c, clan, player, Command("LEFT", {NameOf(c, player)}));
}

void Admit(Call& c, Id clan, Id player, Role role = MEMBER) {
  // Drops the player's requests to all clans, not just to this one. A late answer elsewhere then
  // finds nothing and cannot admit somebody who already has a clan.
  WithdrawJoinRequests(c, player);
  // Expects that Obstacle found nothing: in a full clan that means there is a dispensable member,
  // who goes first so that MostMembers holds.
  if (std::ssize(MembersOf(c, clan)) >= MostMembers) Leave(c, clan, Dispensable(c, clan));
  // The player must be in no clan, as the table takes one row per player. The line below follows
  // the insert, so the newcomer receives it too.
  c.db.Do("insert into hosted_members(player, clan, role) values(?, ?, ?)", player, clan, role);
  Say(c, clan, player, Command("JOINED", {NameOf(c, player)}));
  NoticeNewMember(c, clan, player);
}

// Invented players take a no for good.
void Ban(Call& c, Id clan, Id player) {
  const Moment length = NeighbourOf(player) ? 3650 * Day : Hours(Setting(c, "clans")["banHours"]);
  // A second ban replaces the first, so its time runs from now.
  c.db.Do("insert or replace into hosted_bans values(?, ?, ?)", clan, player, c.now + length);
}

// ---- Requests

void Describe(Call& c, Id clan) {
  // A blank description or icon is stored as "NONE".
  auto optional = [&](const char* name, std::size_t most) {
    return IsBlank(c.body[name].Text()) ? "NONE" : Written(c.body[name], most);
  };
  c.db.Do("update hosted_clans set name = ?, description = ?, icon = ?, open = ?, min_level = ? where id = ?",
          Written(c.body["clanName"], LongestName), optional("description", LongestDescription),
          optional("iconCode", 4), Number(c, "isOpen", 0, 1), Number(c, "minRequirement", 0, 1'000'000),
          clan);
}

JsonValue CreateClan(Call& c) {
  if (ClanOf(c, c.player)) throw Failure("teamType", "MAX_MEMBERSHIP_REACHED");
  const Id clan = NewId(c);
  // The bare row has to exist first, because Describe only updates.
  c.db.Do("insert into hosted_clans(id) values(?)", clan);
  Describe(c, clan);
  Admit(c, clan, c.player, MASTER);
  return JsonValue::Object({{"clanId", Text(clan)}});
}

JsonValue EditClan(Call& c) {
  const Id clan = ClanRuledAs(c, MASTER);
  // Even a master must name the clan: an edit meant for a former clan does not hit the present
  // one.
  if (c.body["clanId"].Long() != clan) throw Failure("NOT_ALLOWED");
  Describe(c, clan);
  return {};
}

JsonValue JoinClan(Call& c) {
  const bool forced = Forced(c);
  const Id clan = c.body["clanId"].Long(), own = ClanOf(c, c.player);
  if (!c.db.One<bool>("select 1 from hosted_clans where id = ?", clan)) throw Failure("team");
  if (own == clan) throw Failure("members", "ALREADY_JOINED");
  // First what no leaving helps against: nobody gives up a clan for one that refuses them.
  if (const char* obstacle = Obstacle(c, clan, c.player))
    throw Failure("ERROR", JsonValue::Object({{obstacle, true}}));
  if (own) throw Failure("teamType", "MAX_MEMBERSHIP_REACHED");
  // Counts only while the clan is closed. If it has opened since the request, the player goes on
  // to Knock and is let in.
  const bool pending = !c.db.All<>(
                                "select 1 from hosted_join_requests join hosted_clans on id = clan "
                                "where clan = ? and player = ? and not open",
                                clan, c.player)
                            .empty();
  // Forcing enters a closed clan without asking, but the obstacles above have been checked for it
  // as well.
  if (forced)
    Admit(c, clan, c.player);
  else if (pending)
    return JsonValue::Object({{"ALREADY_PENDING", true}});
  else if (!Knock(c, clan))
    return JsonValue::Object({{"JOIN_REQUEST_SENT", true}});
  return {};
}

JsonValue LeaveClan(Call& c) {
  if (const Id clan = ClanOf(c, c.player)) Leave(c, clan, c.player);
  return {};
}

// The line is written first, so that it reaches the one whom it is about.
JsonValue Kick(Call& c) {
  const Id clan = ClanRuledAs(c, PROMOTED), target = c.body["targetPlayerId"].Long();
  const int role = RoleIn(c, clan, target);
  if (role < 0) throw Failure("targetPlayerId");
  // The target must rank strictly below the caller. That also keeps callers from kicking
  // themselves.
  if (role >= RoleIn(c, clan, c.player)) throw Failure("NOT_ALLOWED");
  Say(c, clan, c.player, Command("KICKED", {NameOf(c, target)}));
  Remove(c, target);
  Ban(c, clan, target);
  return {};
}

// A clan has one master: who makes another steps down.
JsonValue Promote(Call& c) {
  const Id clan = ClanRuledAs(c, MASTER), target = c.body["targetPlayerId"].Long();
  const auto role = int(Number(c, "promotionLevel", MEMBER, MASTER));
  // Masters cannot name themselves: making oneself master would end with the step down below and
  // leave the clan without one.
  if (target == c.player || RoleIn(c, clan, target) < 0) throw Failure("targetPlayerId");
  // The role may also be a lower one, so this serves for demoting too.
  SetRole(c, target, role);
  if (role == MASTER) SetRole(c, c.player, PROMOTED);
  return {};
}

JsonValue ProcessJoinRequest(Call& c) {
  const Id clan = ClanRuledAs(c, PROMOTED), target = c.body["targetPlayerId"].Long();
  if (!target) throw Failure("targetPlayerId");
  AnswerJoinRequest(c, clan, target, Number(c, "canJoin", 0, 1));
  return {};
}

void Forget(Call& c) {
  // The two steps before the last write lines of their own in the player's name, such as the
  // farewell. The player's chat is therefore deleted last, so that those go as well.
  WithdrawJoinRequests(c, c.player);
  LeaveClan(c);
  c.db.Do("delete from hosted_chat where sender = ?", c.player);
}

}  // namespace

Id ClanOf(Call& c, Id player) {
  return c.db.One<Id>("select clan from hosted_members where player = ?", player).value_or(0);
}

Id OwnClan(Call& c) {
  const Id clan = ClanOf(c, c.player);
  if (!clan) throw Failure("NO_CLAN_DATA");
  return clan;
}

std::vector<Id> MembersOf(Call& c, Id clan) {
  std::vector<Id> members;
  for (auto [id] : c.db.All<Id>("select player from hosted_members where clan = ? order by player", clan))
    members.push_back(id);
  return members;
}

std::int64_t ScoreOfClan(Call& c, Id clan) {
  std::int64_t score = 0;
  // The sum of the members' levels, neighbours included; it is the score by which AllClans ranks.
  for (Id member : MembersOf(c, clan)) score += LevelOf(c, member);
  return score;
}

const char* Obstacle(Call& c, Id clan, Id player) {
  // The first obstacle found is the one reported, so a ban hides a full clan or too low a level.
  if (c.db.One<bool>("select 1 from hosted_bans where clan = ? and player = ? and ends > ?", clan, player,
                     c.now))
    return "TEMPORARY_BAN";
  // A full clan still takes a real player while a neighbour can make room. A neighbour is never
  // let in at another's expense.
  if (std::ssize(MembersOf(c, clan)) >= MostMembers && (NeighbourOf(player) || !Dispensable(c, clan)))
    return "MAX_MEMBERS";
  // The minimum itself is enough: with a minimum of 20, level 19 is refused and level 20 gets in.
  if (LevelOf(c, player) < c.db.One<int>("select min_level from hosted_clans where id = ?", clan))
    return "MIN_REQUIREMENT";
  return nullptr;
}

bool Knock(Call& c, Id clan) {
  // The clan has to exist, as the result is used unchecked; JoinClan makes sure of that
  // beforehand.
  if (*c.db.One<bool>("select open from hosted_clans where id = ?", clan)) {
    Admit(c, clan, c.player);
    return true;
  }
  // The line tells the level plus one: 41 is written as 42.
  const std::string level = std::to_string(LevelOf(c, c.player) + 1);
  // Said before the request is stored, because the request keeps the line's id. As the newest line
  // it outlasts the trimming in Say, and from then on the request protects it.
  const Id line =
      Say(c, clan, c.player, Command("JOINREQUEST", {Text(c.player), NameOf(c, c.player), level}));
  c.db.Do("insert or replace into hosted_join_requests values(?, ?, ?)", clan, c.player, line);
  NoticeJoinRequest(c, clan, c.player);
  return false;
}

// Only who has asked can be let in. A request that another member has answered meanwhile is no error.
void AnswerJoinRequest(Call& c, Id clan, Id player, bool welcome) {
  // Deleting and fetching in one statement means that only the first answer has any effect.
  const auto line = c.db.One<Id>(
      "delete from hosted_join_requests where clan = ? and player = ? returning line", clan, player);
  if (!line) return;
  Unsay(c, clan, *line);
  // Obstacles are checked again, as the clan may have filled up or changed its rules since the
  // request. A neighbour who is not admitted is banned, whether refused or hindered; a real player
  // may ask again.
  if (welcome && !Obstacle(c, clan, player))
    Admit(c, clan, player);
  else if (NeighbourOf(player))
    Ban(c, clan, player);
}

extern const GameEvents clanEvents{
    {"GET_MY_CLAN_DATA", GetMyClan}, {"GET_CLAN_DATA", GetClan},
    {"LIST_CLANS", ListClans},       {"CREATE_CLAN", CreateClan},
    {"EDIT_CLAN", EditClan},         {"JOIN_CLAN", JoinClan},
    {"LEAVE_CLAN", LeaveClan},       {"KICK_FROM_CLAN", Kick},
    {"SET_CLAN_PROMOTION", Promote}, {"PROCESS_CLAN_JOIN_REQUEST", ProcessJoinRequest},
};

// The player as primary key of hosted_members allows one clan each. There, helped is the moment of
// the last gift and helps the count in that moment's week, so the two have to be written together.
// Requests are keyed by player first, which suits withdrawing all of a player's; bans by clan
// first.
extern const Service clans{
    "hosted clans",
    {"create table hosted_clans(id integer primary key, name text, description text, icon text, open int,"
     " min_level int, invented int default 0, task int default 0, tournament int default 0)",
     "create table hosted_members(player integer primary key, clan int, role int, helps int default 0,"
     " helped int default 0);"
     "create index hosted_members_by_clan on hosted_members(clan)",
     "create table hosted_join_requests(clan int, player int, line int, primary key(player, clan)) without "
     "rowid",
     "create table hosted_bans(clan int, player int, ends int, primary key(clan, player)) without rowid"},
    {},
    nullptr,
    Forget};

}  // namespace server::hosted
