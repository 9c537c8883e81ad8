// The dash races of content/Server/Races.json. Whoever joins one comes into a bucket with the players who
// joined shortly before; neighbours take the lanes that are left, and start when the bucket does.
#pragma once

#include "server/Service.h"

namespace server {

// The "events" of the calling player's record "dashEvent": the next few, then those he may still have to
// claim.
JsonValue RacesOf(Call& c);

}  // namespace server
