// The form of the hosted backend's answers, and the one door of all game events.
#include "server/hosted/Hosted.h"

namespace server::hosted {

namespace {

// A game repeats a post of points when it is next started, as long as the challenge may still run.
constexpr Moment RepeatsComeWithin = 7 * Day;

// A request that changed something and comes again under its id gets the first answer, and is not done twice.
JsonValue Once(Call& c, Handler handle) {
  if (c.requestId.empty()) return handle(c);
  const std::string id = Key(c.requestId);
  if (auto first = c.db.One<std::string>("select answer from hosted_answers where player = ? and request = ?",
                                         c.player, id))
    return JsonValue::Parse(*first);
  const std::int64_t before = c.db.Changes();
  JsonValue answer = handle(c);
  if (c.db.Changes() == before) return answer;
  c.db.Do("delete from hosted_answers where at < ?", c.now - RepeatsComeWithin);
  c.db.Do("insert into hosted_answers values(?, ?, ?, ?)", c.player, id, answer.Write(), c.now);
  return answer;
}

JsonValue LogEvent(Call& c) {
  const std::string key = c.body["eventKey"].Text();
  for (auto* events : {&playerEvents, &boardEvents, &tournamentEvents, &clanEvents, &chatEvents})
    for (auto& event : *events)
      if (event.key == key) return JsonValue::Object({{"scriptData", event.handle(c)}});
  throw Failure("eventKey");
}

}  // namespace

Answer AnswerTyped(Call& c, Handler handle) try {
  if (!c.body.IsObject()) throw Failure("request");
  if (c.player) Visit(c);
  JsonValue answer = c.player ? Once(c, handle) : handle(c);
  answer.Edit("scriptData").Set("serverTime", c.now);
  return answer;
} catch (const Refusal& refusal) {
  // The kit's checks of texts refuse by status, which this wire doesn't know.
  Refusal told = refusal.body.Has("errors") ? refusal : Failure("request");
  told.body.Edit("scriptData").Set("serverTime", c.now);
  throw told;
}

Refusal Failure(std::string_view key, JsonValue value) {
  return {200, JsonValue::Object({{"errors", JsonValue::Object({{std::string(key), std::move(value)}})}})};
}

std::int64_t Number(const Call& c, const char* name, std::int64_t least, std::int64_t most) {
  const JsonValue& value = c.body[name];
  if (value.Type() != JsonValue::Kind::WHOLE || value.Long() < least || value.Long() > most)
    throw Failure(name);
  return value.Long();
}

void OnlyForDevelopers(const Call& c) {
  if (!c.developers) throw Failure("DEVELOPERS_ONLY");
}

bool Forced(const Call& c) {
  if (c.body["force"].Long() == 0) return false;
  OnlyForDevelopers(c);
  return true;
}

extern const Service wire{"hosted wire",
                          {"create table hosted_answers(player int, request text, answer text, at int, "
                           "primary key(player, request));"
                           "create index hosted_answers_by_age on hosted_answers(at)"},
                          {{"POST /hosted/LogEvent", Typed<LogEvent>}}};

}  // namespace server::hosted
