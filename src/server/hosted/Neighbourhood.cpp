// The invented players in clans. They have clans of their own, find their way into those of real players,
// greet, chat a little, answer requests to join, ask for lives and give some. What they will do, and when,
// follows from ids and the clock; it is noted as a deed, and done before the first request that comes after
// its moment.
#include "server/Neighbours.h"
#include "server/hosted/Clans.h"

namespace server::hosted {

namespace {

enum Deed { STIR, GREET, THANK, ANSWER, GIVE, INTRODUCE };  // stored as numbers

constexpr Moment LongestMemory = Day;  // of a long absence only the end is made up for

// Throws of a die that is the same for the same occasion.
class Luck {
 public:
  Luck(Id occasion, std::int64_t more) : seed(Dice(std::uint64_t(occasion), std::uint64_t(more))) {}
  std::size_t Below(std::size_t count) { return Dice(seed, throws++) % count; }
  bool Percent(const JsonValue& share) { return std::int64_t(Below(100)) < share.Long(); }
  // Between the two numbers of a list, in minutes.
  Moment Wait(const JsonValue& minutes) {
    const auto least = Moment(minutes[0].Real() * Minute), most = Moment(minutes[1].Real() * Minute);
    return std::max(Second, least + Moment(Below(std::size_t(std::max<Moment>(most - least, 1)))));
  }

 private:
  std::uint64_t seed, throws = 0;
};

const JsonValue& Habits(Call& c) { return Setting(c, "neighbours"); }

void Plan(Call& c, Moment at, Deed deed, Id clan, Id who, Id about = 0) {
  c.db.Do("insert into hosted_deeds values(?, ?, ?, ?, ?)", at, deed, clan, who, about);
}

std::vector<Id> InventedMembers(Call& c, Id clan) {
  std::vector<Id> members = MembersOf(c, clan);
  std::erase_if(members, [](Id id) { return !NeighbourOf(id); });
  return members;
}

bool HasRealMember(Call& c, Id clan) { return InventedMembers(c, clan).size() < MembersOf(c, clan).size(); }

// One of the lines of that kind; "{name}" stands for whom it is said to.
void SayOneOf(Call& c, Id clan, const char* kind, Id to = 0) {
  const JsonValue& lines = Habits(c)[kind];
  if (lines.Size() == 0) return;
  std::string text = lines[Luck(c.player, c.now).Below(lines.Size())].Text();
  if (const auto at = text.find("{name}"); at != text.npos) text.replace(at, 6, NameOf(c, to));
  Say(c, clan, c.player, text);
}

// Somebody without a clan comes to a small one, unless another is still waiting at its door.
bool Visitor(Call& c, Id clan) {
  if (std::ssize(MembersOf(c, clan)) >= Habits(c)["fillUpTo"].Int()) return false;
  if (c.db.One<bool>("select 1 from hosted_join_requests where clan = ?", clan)) return false;
  for (const Neighbour* neighbour : SomeNeighbours(std::uint64_t(clan), Neighbours().size())) {
    if (ClanOf(c, neighbour->id) || Obstacle(c, clan, neighbour->id)) continue;
    c.player = neighbour->id;
    Knock(c, clan);
    return true;
  }
  return false;
}

// Now and then something happens in a clan, as long as there is somebody real to see it.
void Stir(Call& c, Id clan, Moment present) {
  if (!HasRealMember(c, clan)) return;
  Luck luck(clan, c.now);
  const std::vector<Id> members = InventedMembers(c, clan);
  Plan(c, std::max(c.now, present - LongestMemory) + luck.Wait(Habits(c)["stirMinutes"]), STIR, clan, 0);
  if (Visitor(c, clan) || members.empty()) return;
  c.player = members[luck.Below(members.size())];
  if (luck.Percent(Habits(c)["askPercent"]))
    AskForLives(c, clan, Setting(c, "lives")["amount"].Int());
  else
    SayOneOf(c, clan, "smallTalk");
}

void Settle(Call& c) {
  while (const auto next = c.db.Row<Id, Moment, int, Id, Id, Id>(
             "select rowid, at, deed, clan, who, about from hosted_deeds where at <= ? order by at limit 1",
             c.now)) {
    const auto [row, at, deed, clan, who, about] = *next;
    c.db.Do("delete from hosted_deeds where rowid = ?", row);
    Call then{.db = c.db, .rules = c.rules, .now = at, .player = who};
    if (who && ClanOf(c, who) != clan) continue;  // has left meanwhile
    switch (deed) {
      case STIR: Stir(then, clan, c.now); break;
      case GREET:
      case THANK:
        if (ClanOf(c, about) == clan) SayOneOf(then, clan, deed == GREET ? "greetings" : "thanks", about);
        break;
      case ANSWER:
        AnswerJoinRequest(then, clan, about, Luck(about, at).Percent(Habits(c)["acceptPercent"]));
        break;
      case GIVE: GiveLives(then, about, 1); break;
      case INTRODUCE: SayOneOf(then, clan, "introductions"); break;
    }
  }
}

}  // namespace

void FoundInventedClans(Call& c) {
  if (c.db.One<bool>("select 1 from hosted_clans where invented")) return;
  const auto people = SomeNeighbours(0, Neighbours().size());
  auto next = people.begin();
  for (const JsonValue& told : Setting(c, "clans")["invented"].Items()) {
    const Id clan = NewId(c);
    c.db.Do(
        "insert into hosted_clans(id, name, description, icon, open, min_level, invented) "
        "values(?, ?, ?, ?, ?, ?, 1)",
        clan, told["name"].Text(), told["description"].Text(), told["icon"].Text(), told["open"].Flag(),
        told["minLevel"].Int());
    for (int i = 0; i < told["members"].Int() && next != people.end(); i++)
      c.db.Do("insert or ignore into hosted_members(player, clan, role) values(?, ?, ?)", (*next++)->id, clan,
              i == 0       ? MASTER
              : i % 7 == 1 ? PROMOTED
                           : MEMBER);
  }
}

std::vector<Id> SomeInventedClans(Call& c, Id occasion, int count) {
  std::vector<Id> clans;
  for (auto [clan] : c.db.All<Id>("select id from hosted_clans where invented"))
    if (!HasRealMember(c, clan) && !MembersOf(c, clan).empty()) clans.push_back(clan);
  std::ranges::sort(clans, {}, [&](Id clan) { return Dice(std::uint64_t(occasion), std::uint64_t(clan)); });
  clans.resize(std::min(clans.size(), std::size_t(count)));
  return clans;
}

void NoticeNewMember(Call& c, Id clan, Id player) {
  Luck luck(clan, player);
  const Moment soon = c.now + luck.Wait(Habits(c)["replyMinutes"]);
  if (NeighbourOf(player)) return Plan(c, soon, INTRODUCE, clan, player);

  const std::vector<Id> members = InventedMembers(c, clan);
  if (!members.empty()) Plan(c, soon, GREET, clan, members[luck.Below(members.size())], player);
  if (c.db.One<bool>("select 1 from hosted_deeds where clan = ? and deed = ?", clan, STIR)) return;
  // A clan that was there before has a past in its chat.
  const Moment firstVisit = c.now + luck.Wait(Habits(c)["firstVisitMinutes"]);
  Plan(c, members.empty() ? firstVisit : c.now - LongestMemory / 2, STIR, clan, 0);
}

// Where a real player has a say, the invented ones leave it to them.
void NoticeJoinRequest(Call& c, Id clan, Id player) {
  const auto last = c.db.One<Id>("select max(player) from hosted_members where clan = ? and role > 0", clan);
  if (NeighbourOf(*last))
    Plan(c, c.now + Luck(clan, player).Wait(Habits(c)["replyMinutes"]), ANSWER, clan, *last, player);
}

// Among themselves they are slow, so that a real player has the chance to help.
void NoticeRequestForLives(Call& c, Id clan, Id request, int amount) {
  Luck luck(clan, request);
  std::vector<Id> donors = InventedMembers(c, clan);
  std::erase(donors, c.player);
  Moment at = c.now;
  for (int given = 0; given < amount && !donors.empty();) {
    const auto donor = donors.begin() + std::ptrdiff_t(luck.Below(donors.size()));
    if (luck.Percent(Habits(c)["givePercent"])) {
      const char* pace = NeighbourOf(c.player) ? "stirMinutes" : given == 0 ? "replyMinutes" : "giveMinutes";
      at += luck.Wait(Habits(c)[pace]);
      Plan(c, at, GIVE, clan, *donor, request);
      given++;
    }
    donors.erase(donor);
  }
}

void NoticeGift(Call& c, Id clan, Id receiver) {
  if (!NeighbourOf(receiver) || NeighbourOf(c.player)) return;
  Luck luck(receiver, c.now);
  if (luck.Percent(Habits(c)["thankPercent"]))
    Plan(c, c.now + luck.Wait(Habits(c)["replyMinutes"]), THANK, clan, receiver, c.player);
}

extern const Service neighbourhood{
    "hosted neighbourhood",
    {"create table hosted_deeds(at int, deed int, clan int, who int, about int);"
     "create index hosted_deeds_by_moment on hosted_deeds(at)"},
    {},
    Settle};

}  // namespace server::hosted
