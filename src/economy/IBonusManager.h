// Gifts that wait for the player at the backend.
#pragma once

#include <string>

class IBonusManager {
 public:
  virtual ~IBonusManager() = default;
  virtual void GetAndCollectBonuses(const std::string& userId, int priority = 1) = 0;  // a login listener
};
