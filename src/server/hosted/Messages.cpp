// What the backend pushes. A game keeps one request waiting, whose "after" confirms what it has taken.
#include "server/Neighbours.h"
#include "server/hosted/Tournaments.h"

namespace server::hosted {

namespace {

// Keeps a queue of messages for each player in hosted_messages and hands it out on request. Push
// adds a row, Poll deletes what the game confirms and answers with the rest in number order, and a
// login clears whatever was not marked as kept.
constexpr int MostUnkept = 100;  // for somebody who has stopped listening

// The order matters: confirmed rows go first, then TellOfChangedBoards may push new ones, and only
// then is the queue read, so fresh board news is in this answer. Rows stay until a later "after"
// covers them, so a lost answer is repeated.
Answer Poll(Call& c) {
  Visit(c);
  c.db.Do("delete from hosted_messages where player = ? and number <= ?", c.player, c.query["after"].Long());
  TellOfChangedBoards(c);
  Answer answer = JsonValue::Array();
  for (auto& [number, messageClass, data] : c.db.All<Id, std::string, std::string>(
           "select number, class, data from hosted_messages where player = ? order by number", c.player))
    answer.body.Add(
        JsonValue::Object({{"number", number}, {"class", messageClass}, {"data", JsonValue::Parse(data)}}));
  // An empty queue marks the answer as one to be given later.
  answer.later = answer.body.Size() == 0;
  return answer;
}

void Forget(Call& c) { c.db.Do("delete from hosted_messages where player = ?", c.player); }

}  // namespace

void Push(Call& c, Id player, std::string_view messageClass, const JsonValue& data, bool kept) {
  if (NeighbourOf(player)) return;
  c.db.Do("insert into hosted_messages values(?, ?, ?, ?, ?)", player, NewId(c), messageClass, data.Write(),
          kept);
  // The subquery finds the 101st newest unkept message, which goes with all older ones. With 100
  // or fewer it yields null, and nothing is deleted. Kept messages neither count nor go.
  c.db.Do(
      "delete from hosted_messages where player = ?1 and not kept and number <= (select number from "
      "hosted_messages where player = ?1 and not kept order by number desc limit 1 offset ?2)",
      player, MostUnkept);
}

void DropUnkeptMessages(Call& c) {
  c.db.Do("delete from hosted_messages where player = ? and not kept", c.player);
}

extern const Service messages{"hosted messages",
                              {"create table hosted_messages(player int, number int, class text, data text, "
                               "kept int, primary key(player, number))"},
                              {{"GET /hosted/messages", Poll}},
                              nullptr,
                              Forget};

}  // namespace server::hosted
