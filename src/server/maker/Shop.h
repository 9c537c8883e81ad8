// The store's pages and products, from content/Server/Shop.json. A page is shown from its "minLevel" on;
// while its "sale" runs, its products hold more coins. Payments are the platform's matter: the server hears
// of none.
#pragma once

#include "server/Service.h"

namespace server {

// As the calling player sees it; null where there is none.
JsonValue PageWithId(Call& c, std::int64_t pageId);

}  // namespace server
