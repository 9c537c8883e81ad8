// Goods as the server's files name them, {"coins": 50, "undo": 2}, and as the wire does.
#pragma once

#include "server/Service.h"

namespace server {

// [{"skuId": 0, "skuData": {"amount": 50}}, …]. Throws for a name that is none of coins, unlimitedLives
// (hours), undo, row, column, star, wildBrick and life.
JsonValue Skus(const JsonValue& goods);

}  // namespace server
