// The name under which others see a player in races and contests.
#include "server/People.h"

namespace server {

namespace {

constexpr std::size_t LongestName = 30;

Answer Read(Call& c) {
  const std::string name = PersonOf(c, c.player).name;
  return JsonValue::Object({{"displayName", name.empty() ? JsonValue() : name}});
}

Answer Rename(Call& c) {
  c.db.Do("update players set name = ? where id = ?", Written(c.body["entity"]["displayName"], LongestName),
          c.player);
  return Read(c);
}

}  // namespace

extern const Service profiles{"profiles",
                              {},
                              {{"GET /user-profile-service/v2/public/profile", Read},
                               {"PUT /user-profile-service/v2/public/profile", Rename}}};

}  // namespace server
