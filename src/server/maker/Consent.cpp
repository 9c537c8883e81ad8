// A player's answers to the privacy questions.
#include "server/Service.h"

namespace server {

namespace {

constexpr int TextVersion = 1;

// All of them, or the one of that type.
JsonValue Stored(Call& c, std::string_view only = {}) {
  JsonValue all = JsonValue::Object();
  for (auto& [type, accepted, at] : c.db.All<std::string, bool, Moment>(
           "select type, accepted, at from consents where player = ?", c.player))
    if (only.empty() || type == only)
      all.Set(type, JsonValue::Object(
                        {{"timestamp", at / Second}, {"version", TextVersion}, {"accepted", accepted}}));
  return all;
}

Answer Read(Call& c) { return Stored(c); }

Answer Give(Call& c) {
  const std::string type = c.body["type"].Text();
  if ((type != "gdpr" && type != "ccpa") || c.body["accepted"].Type() != JsonValue::Kind::FLAG)
    throw Refusal(400);
  c.db.Do(
      "insert into consents values(?1, ?2, ?3, ?4) on conflict do update set accepted = ?3, at = ?4 "
      "where accepted != ?3",
      c.player, type, c.body["accepted"].Flag(), c.now);
  return Stored(c, type);
}

}  // namespace

extern const Service consent{
    .name = "consent",
    .tables =
        {"create table consents(player int, type text, accepted int, at int, primary key(player, type))"},
    .routes = {{"GET /vrel-consent-service/public/consent", Read},
               {"POST /vrel-consent-service/public/consent", Give}},
    .forget = [](Call& c) { c.db.Do("delete from consents where player = ?", c.player); }};

}  // namespace server
