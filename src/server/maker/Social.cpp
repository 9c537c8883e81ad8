#include "server/maker/Social.h"

#include "server/Neighbours.h"
#include "server/People.h"

namespace server {

namespace {

constexpr int PictureSize = 128, TokensKept = 20, LongestList = 30;
constexpr std::size_t MostRecipients = 50;

// Whom the network knows: its own people, and the neighbours who are their friends.
const JsonValue* Member(Call& c, Id id) {
  for (auto group : {"people", "neighbours"})
    for (auto& member : c.rules["Social"][group].Items())
      if (member["id"].Long() == id) return &member;
  return nullptr;
}

JsonValue Card(Call& c, const JsonValue& member) {
  const Neighbour* neighbour = NeighbourOf(member["id"].Long());
  const JsonValue picture = JsonValue::Object({{"url", PictureUrl(c, member["picture"].Text())},
                                               {"width", PictureSize},
                                               {"height", PictureSize},
                                               {"is_silhouette", false}});
  return JsonValue::Object({{"id", member["id"].Text()},
                            {"name", neighbour ? neighbour->name : member["name"].Text()},
                            {"picture", JsonValue::Object({{"data", picture}})}});
}

const JsonValue& Caller(Call& c) {
  const JsonValue* member = Member(c, SocialPersonOfToken(c, c.session).value_or(0));
  if (!member) throw Error(401, "401", "no valid access token");
  return *member;
}

Answer People(Call& c) {
  JsonValue list = JsonValue::Array();
  for (auto& person : c.rules["Social"]["people"].Items()) list.Add(Card(c, person));
  return JsonValue::Object({{"data", std::move(list)}});
}

Answer Login(Call& c) {
  const Id id = c.body["id"].Long();
  if (!Member(c, id) || NeighbourOf(id)) throw Refusal(404);
  const std::string token = NewToken();
  c.db.Do("insert into social_tokens values(?, ?)", token, id);
  c.db.Do(
      "delete from social_tokens where rowid in "
      "(select rowid from social_tokens where person = ? order by rowid desc limit -1 offset ?)",
      id, TokensKept);
  return JsonValue::Object({{"id", std::to_string(id)}, {"accessToken", token}});
}

Answer Me(Call& c) {
  const JsonValue& me = Caller(c);
  JsonValue friends = JsonValue::Array(), card = Card(c, me);
  for (auto group : {"people", "neighbours"})
    for (auto& member : c.rules["Social"][group].Items())
      if (&member != &me) friends.Add(Card(c, member));
  card.Set("friends", JsonValue::Object({{"data", std::move(friends)}}));
  return card;
}

// One of a kind from one sender waits at a time: so a repeat adds nothing.
void Deliver(Call& c, Id from, Id to, std::string_view kind, std::string_view object, Moment due) {
  c.db.Do("insert or ignore into social_requests values(?, ?, ?, ?, ?, ?)", NewId(c), from, to, kind, object,
          due);
}

// A neighbour is asked once a day to some effect, and gives on two days of three, within two hours.
void AskNeighbour(Call& c, const Neighbour& neighbour, Id asker, std::string_view object) {
  const std::int64_t day = c.now / Day;
  if (!c.db.Do(
          "insert into social_asked values(?1, ?2, ?3) on conflict do update set day = ?3 where day < ?3",
          asker, neighbour.id, day))
    return;
  const std::uint64_t dice = Dice(neighbour.seed + std::uint64_t(asker), std::uint64_t(day));
  if (dice % 3)
    Deliver(c, neighbour.id, asker, "send", object, c.now + 2 * Minute + Moment(Dice(dice) % (118 * Minute)));
}

// A sender whose answer got lost sends again, and the first gift may have been taken by then. Somewhere on
// earth it is yesterday or tomorrow, and no other day.
bool FirstGiftOfTheDay(Call& c, Id from, Id to) {
  const std::int64_t today = c.now / Day;
  return c.db.Do(
      "insert into social_given values(?1, ?2, ?3) on conflict do update set day = ?3 where day < ?3", from,
      to, std::clamp(c.body["day"].Long(today), today - 1, today + 1));
}

Answer Send(Call& c) {
  const Id me = Caller(c)["id"].Long();
  const std::string kind = c.body["action_type"].Text(), object = c.body["object"].Text().substr(0, 100);
  if ((kind != "send" && kind != "askfor") || c.body["to"].Size() > MostRecipients) throw Refusal(400);
  JsonValue reached = JsonValue::Array();
  for (auto& recipient : c.body["to"].Items()) {
    const Id id = recipient.Long();
    if (id == me || !Member(c, id)) continue;
    reached.Add(std::to_string(id));
    const Neighbour* neighbour = NeighbourOf(id);
    if (!neighbour && (kind != "send" || FirstGiftOfTheDay(c, me, id)))
      Deliver(c, me, id, kind, object, c.now);
    if (neighbour && kind == "askfor") AskNeighbour(c, *neighbour, me, object);
  }
  return JsonValue::Object({{"to", std::move(reached)}});
}

Answer Waiting(Call& c) {
  JsonValue list = JsonValue::Array();
  for (auto& [id, sender, kind, object] :
       c.db.All<Id, Id, std::string, std::string>("select id, sender, kind, object from social_requests "
                                                  "where recipient = ? and due <= ? order by id limit ?",
                                                  Caller(c)["id"].Long(), c.now, LongestList))
    if (const JsonValue* from = Member(c, sender))
      list.Add(JsonValue::Object({{"id", std::to_string(id)},
                                  {"action_type", kind},
                                  {"object", JsonValue::Object({{"id", object}})},
                                  {"from", Card(c, *from)}}));
  return JsonValue::Object({{"data", std::move(list)}});
}

Answer Delete(Call& c) {
  c.db.Do("delete from social_requests where id = ? and recipient = ?", c.query["id"].Long(),
          Caller(c)["id"].Long());
  return JsonValue::Object({{"success", true}});
}

}  // namespace

std::optional<Id> SocialPersonOfToken(Call& c, std::string_view token) {
  return c.db.One<Id>("select person from social_tokens where token = ?", token);
}

// The routes are open to the maker's sessions, and ask for the network's own token.
extern const Service social{
    "social",
    {"create table social_tokens(token text unique, person int)",
     "create table social_requests(id integer primary key, sender int, recipient int, kind text,"
     " object text, due int, unique(recipient, sender, kind))",
     "create table social_asked(asker int, neighbour int, day int, primary key(asker, neighbour))",
     "create table social_given(sender int, recipient int, day int, primary key(sender, recipient))"},
    {{"GET /social/people", People, Route::OPEN},
     {"POST /social/login", Login, Route::OPEN},
     {"GET /social/me", Me, Route::OPEN},
     {"POST /social/requests", Send, Route::OPEN},
     {"GET /social/requests", Waiting, Route::OPEN},
     {"DELETE /social/requests/{id}", Delete, Route::OPEN}}};

}  // namespace server
