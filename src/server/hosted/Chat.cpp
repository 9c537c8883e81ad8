// A clan's chat: what members write, the command lines that only the server writes, and the lives that are
// asked for and given there.
#include "server/hosted/Clans.h"

namespace server::hosted {

namespace {

// Command puts this in front of each line it builds, and SendChat strips it from what players
// write. That is how the two kinds of line are told apart.
constexpr std::string_view CommandMark = "#ACTION:";
constexpr std::size_t LongestLine = 300;
// Bounds both what Say keeps per clan and what one listing may ask for. Lines of open join
// requests come on top of it in both places.
constexpr int LinesKept = 200;

// Shared by the listing and the push, so both describe a line alike, except that the listing adds
// "when". The sender's name is looked up at that moment and not stored with the line.
JsonValue LineRecord(Call& c, Id id, Id clan, Id sender, const std::string& text) {
  return JsonValue::Object({{"id", Text(id)},
                            {"teamId", Text(clan)},
                            {"fromId", Text(sender)},
                            {"who", NameOf(c, sender)},
                            {"message", text}});
}

JsonValue ListTeamChat(Call& c) {
  const Id clan = OwnClan(c);
  if (c.body["teamId"].Long() != clan) throw Failure("team");
  // Whoever waits at the door is listed however much was said since.
  JsonValue lines = JsonValue::Array();
  // Joins two sets: the newest entryCount lines and the lines of open join requests. The id breaks
  // ties between lines of the same moment, so the newest of them still comes first.
  for (auto& [id, sender, text, at] : c.db.All<Id, Id, std::string, Moment>(
           "select id, sender, text, at from hosted_chat where clan = ?1 "
           "and (id in (select id from hosted_chat where clan = ?1 order by at desc, id desc limit ?2) "
           "or id in (select line from hosted_join_requests where clan = ?1)) order by at desc, id desc",
           clan, Number(c, "entryCount", 0, LinesKept)))
    lines.Add(LineRecord(c, id, clan, sender, text)).Set("when", at);
  return JsonValue::Object({{"messages", lines}});
}

// Taking one mark out can join the halves of another: so the end of the text is looked at after every letter.
std::string WithoutCommandMark(const std::string& text) {
  // With "#ACT#ACTION:ION:", the inner mark goes as soon as its colon arrives, leaving "#ACT"; the
  // remaining "ION:" then completes a second mark, which goes too. A single pass of replacing
  // would have left "#ACTION:" behind.
  std::string plain;
  for (char letter : text) {
    plain += letter;
    if (plain.ends_with(CommandMark)) plain.resize(plain.size() - CommandMark.size());
  }
  return plain;
}

JsonValue SendChat(Call& c) {
  Say(c, OwnClan(c), c.player, Written(WithoutCommandMark(c.body["message"].Text()), LongestLine));
  return {};
}

// One's own lines, and anybody's request for lives that a newer one has replaced. Every member's game asks
// for that, so a line that is gone already is no error.
JsonValue Destroy(Call& c) {
  const Id clan = OwnClan(c), id = c.body["messageId"].Long();
  if (!id) throw Failure("messageId");
  const auto line =
      c.db.Row<Id, Id>("select sender, request from hosted_chat where id = ? and clan = ?", id, clan);
  if (!line) return {};
  const auto [sender, request] = *line;
  // A line keeps the id of its request after the request row is gone. A nonzero id without a row
  // therefore marks an outdated request.
  const bool replaced = request && !c.db.One<bool>("select 1 from hosted_requests where id = ?", request);
  if (sender != c.player && !replaced) throw Failure("NOT_ALLOWED");
  // Only the sender gets here with a request still open. It is closed together with its line, or
  // others could go on giving to a request that nobody sees.
  if (request && !replaced)
    WithdrawRequestForLives(c, sender);
  else
    Unsay(c, clan, id);
  return {};
}

// ---- Lives

void OnlyLives(Call& c) {
  if (c.body["resourceType"].Text() != "LIVES") throw Failure("resourceType");
}

// The line of the member's request, which nobody can give to any more.
std::optional<Id> CloseRequest(Call& c, Id player) {
  // A player has at most one row here, since the column is unique. The gifts go with the request,
  // but the line stays in the chat: the caller decides whether to take it back.
  const auto request =
      c.db.Row<Id, Id>("delete from hosted_requests where player = ? returning id, line", player);
  if (!request) return {};
  c.db.Do("delete from hosted_gifts where request = ?", std::get<0>(*request));
  return std::get<1>(*request);
}

JsonValue RequestResources(Call& c) {
  const Id clan = OwnClan(c);
  OnlyLives(c);
  const JsonValue& rules = Setting(c, "lives");
  // An amount of 0 asks for the most allowed: with a setting of 5, 0 asks for 5 and 2 asks for 2.
  const int most = rules["amount"].Int(), amount = int(Number(c, "amount", 0, most));
  if (!Forced(c) &&
      c.now < c.db.One<Moment>("select next_request from hosted_players where id = ?", c.player))
    throw Failure("TOO_EARLY");
  // The pause is kept with the player and not with the request, so withdrawing the request or
  // changing clans does not shorten it.
  const Moment next = c.now + Hours(rules["pauseHours"]);
  c.db.Do("update hosted_players set next_request = ? where id = ?", next, c.player);
  AskForLives(c, clan, amount > 0 ? amount : most);
  return JsonValue::Object({{"nextRequest", next}});
}

JsonValue Donate(Call& c) {
  OnlyLives(c);
  const int amount = int(Number(c, "amount", 1, AnyInt));
  // GiveLives reports a refusal as a key instead of throwing; here it becomes the client's
  // failure.
  if (const char* error = GiveLives(c, c.body["resourceRequestId"].Long(), amount, Forced(c)))
    throw Failure(error);
  return {};
}

}  // namespace

std::string Command(std::string_view word, std::initializer_list<std::string> fields) {
  std::string line = std::string(CommandMark).append(word);
  for (std::string field : fields) {
    // The underscore separates fields, so one inside a field becomes a space: Command("JOINED",
    // {"a_b"}) gives "#ACTION:JOINED_a b".
    std::ranges::replace(field, '_', ' ');
    line += '_' + field;
  }
  return line;
}

Id Say(Call& c, Id clan, Id sender, const std::string& text, Id request) {
  // Stores the line, trims the clan's chat and pushes the line to whoever is a member at this
  // moment. Callers who change the membership thus choose by their order whether the person
  // concerned still hears of it.
  const Id id = NewId(c);
  c.db.Do("insert into hosted_chat values(?, ?, ?, ?, ?, ?)", id, clan, sender, text, c.now, request);
  // "limit -1 offset 200" selects everything after the 200 newest lines. A join request's line is
  // exempt until it is answered, because the request refers to it by id.
  c.db.Do(
      "delete from hosted_chat "
      "where id in (select id from hosted_chat where clan = ?1 order by at desc, id desc limit -1 offset ?2) "
      "and id not in (select line from hosted_join_requests where clan = ?1)",
      clan, LinesKept);
  const JsonValue record = LineRecord(c, id, clan, sender, text);
  for (Id member : MembersOf(c, clan)) Push(c, member, "TeamChatMessage", record);
  return id;
}

void Unsay(Call& c, Id clan, Id line) {
  // Only a line that was really deleted is announced, so taking back the same line twice tells the
  // clan once. The announcement is itself a stored chat line.
  if (c.db.Do("delete from hosted_chat where id = ?", line))
    Say(c, clan, c.player, Command("DELETE", {Text(line)}));
}

void Reintroduce(Call& c, const std::string& formerName) {
  const std::string name = NameOf(c, c.player);
  const Id clan = ClanOf(c, c.player);
  // The old line is found by its exact text, so it has to be built by Command in the same way as
  // when the player joined. If it has been trimmed away meanwhile, nothing happens.
  const auto joining =
      c.db.Row<Id, Moment>("select id, at from hosted_chat where clan = ? and sender = ? and text = ?", clan,
                           c.player, Command("JOINED", {formerName}));
  if (!joining || name == formerName) return;
  Unsay(c, clan, std::get<0>(*joining));
  // The copy of the call bears the time of the joining, so the new line sorts where the old one
  // stood and not at the end of the chat.
  Call then = c;
  then.now = std::get<1>(*joining);
  Say(then, clan, c.player, Command("JOINED", {name}));
}

void AskForLives(Call& c, Id clan, int amount) {
  // Has to come before the insert, as a player can have only one request. The old line stays and
  // counts as replaced from now on, so that Destroy lets any member of the clan remove it.
  CloseRequest(c, c.player);
  const Id request = NewId(c);
  const std::string text =
      Command("REQUEST", {NameOf(c, c.player), Text(request), "LIVES", std::to_string(amount)});
  // The request and its line refer to each other: the text needs the request's id, so that is
  // drawn first, and the row needs the line's id, so Say runs while the insert's arguments are
  // made.
  c.db.Do("insert into hosted_requests values(?, ?, ?, ?)", request, c.player, amount,
          Say(c, clan, c.player, text, request));
  NoticeRequestForLives(c, clan, request, amount);
}

void WithdrawRequestForLives(Call& c, Id player) {
  // Looks up the clan through the membership, so this has to run before the player is removed from
  // the clan.
  if (const auto line = CloseRequest(c, player)) Unsay(c, ClanOf(c, player), *line);
}

const char* GiveLives(Call& c, Id request, int amount, bool forced) {
  const auto row = c.db.Row<Id, int>("select player, amount from hosted_requests where id = ?", request);
  const Id clan = ClanOf(c, c.player);
  if (!row || ClanOf(c, std::get<0>(*row)) != clan) return "NO_REQUEST";
  const auto [asker, wanted] = *row;
  // A sum without grouping yields one row even when there are no gifts yet, so there is always a
  // row to unpack. It gives what all donors have given and the caller's share of it.
  const auto [total, own] = *c.db.Row<int, int>(
      "select sum(amount), sum(iif(donor = ?, amount, 0)) from hosted_gifts where request = ?", c.player,
      request);
  const int limit = Setting(c, "lives")["mostFromOneDonor"].Int();
  // A gift that does not fit is refused whole, not cut: with 5 wanted and 3 given, 2 pass and 3 do
  // not. Forcing lifts the two rules below, but not this one.
  if (amount > wanted - total) return "REQUEST_FULL";
  if (!forced && asker == c.player) return "NOT_ALLOWED";
  if (!forced && own + amount > limit) return "DONATION_LIMIT";

  c.db.Do("insert into hosted_gifts values(?, ?, ?)", request, c.player, amount);
  // Dividing by Week numbers the weeks. If the last help fell in the present week, the count goes
  // on, otherwise it restarts from 0, and then 1 is added. It counts gifts, not lives. Both
  // expressions see the old value of helped, although the same statement changes it.
  c.db.Do(
      "update hosted_members set helps = iif(helped / ?1 = ?2 / ?1, helps, 0) + 1, helped = ?2 "
      "where player = ?3",
      Week, c.now, c.player);
  // The line carries the sums after this gift, while total and own were read before it; hence the
  // additions.
  Say(c, clan, c.player,
      Command("DONATION", {Text(request), std::to_string(total + amount), std::to_string(own + amount),
                           std::to_string(limit)}));
  const JsonValue gift = JsonValue::Object({{"resourceType", "LIVES"},
                                            {"amount", amount},
                                            {"sourceName", NameOf(c, c.player)},
                                            {"sourceId", Text(c.player)}});
  Push(c, asker, "CLAN_DONATION", gift, true);
  // own is the sum from before, so only a donor's first gift to a request gives notice.
  if (own == 0) NoticeGift(c, clan, asker);
  return nullptr;
}

extern const GameEvents chatEvents{
    {"SEND_CLAN_CHAT", SendChat},
    {"DESTROY_CHAT_MESSAGE", Destroy},
    {"REQUEST_RESOURCES", RequestResources},
    {"DONATE_RESOURCES", Donate},
};

extern const Service chat{
    "hosted chat",
    {"create table hosted_chat(id integer primary key, clan int, sender int, text text, at int, request int);"
     "create index hosted_chat_by_clan on hosted_chat(clan, at)",
     "create table hosted_requests(id integer primary key, player int unique, amount int, line int)",
     "create table hosted_gifts(request int, donor int, amount int);"
     "create index hosted_gifts_by_request on hosted_gifts(request)"},
    {{"POST /hosted/ListTeamChat", Typed<ListTeamChat>}}};

}  // namespace server::hosted
